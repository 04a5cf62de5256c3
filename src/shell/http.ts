/** A web request of a page, as the main process sends it. */
export type WebRequest = {
  /** The page's number for it, by which it is given up. */
  id: number;
  url: string;
  method: string;
  headers: [name: string, value: string][];
  body: Uint8Array | null;
  /**
   * A device that nobody vouches for is the right one when its certificate has this SHA-256 fingerprint, "AB:CD:…". That
   * holds for this request alone.
   */
  certificate?: string;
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
  | ({ kind: 'unreachable' } & Unreachable);

/** Why no answer came. */
export type Unreachable = {
  /** The system's word for the reason, such as ECONNREFUSED. */
  code: string;
  /** The connection never stood: the other side has heard nothing. */
  isUnsent: boolean;
  /** Of the certificate that nobody vouches for, where that was the reason. */
  fingerprint?: string;
};

/** The first failure in the chain of causes that knows of its connection. */
function unreachable(failure: unknown): Partial<Unreachable> {
  if (!(failure instanceof Error)) return {};
  return 'isUnsent' in failure ? (failure as Partial<Unreachable>) : unreachable(failure.cause);
}

export const wasNeverSent = (failure: unknown) => unreachable(failure).isUnsent === true;
export const unknownCertificateOf = (failure: unknown) => unreachable(failure).fingerprint;

export const FETCH = 'shell:fetch';
export const GIVE_UP = 'shell:give-up';
