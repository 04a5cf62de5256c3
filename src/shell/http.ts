/** A web request of a page, as the main process sends it. */
export type WebRequest = {
  /** The page's number for it, by which it is given up. */
  id: number;
  url: string;
  method: string;
  headers: [name: string, value: string][];
  body: Uint8Array | null;
};

export type WebAnswer =
  | {
      kind: 'answer';
      status: number;
      statusText: string;
      headers: [name: string, value: string][];
      body: Uint8Array<ArrayBuffer>;
      /** The body is deflated: a long text crosses the channel in a tenth of the time. */
      isPacked: boolean;
    }
  /** No answer came; `code` is the system's word for the reason, such as ECONNREFUSED. */
  | { kind: 'unreachable'; code: string };

export const FETCH = 'shell:fetch';
export const GIVE_UP = 'shell:give-up';
