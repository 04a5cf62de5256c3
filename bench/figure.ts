/** One figure of a bench group: `bench/GROUP.ts` default-exports an async function that gives a list of them. */
export type Figure = {
  name: string;
  measured: number;
  /** What the figure must not go beyond; a ratio against something plain in the same run, never a time on this machine. */
  limit: number;
  unit: string;
  /** "least": the figure must reach the limit instead. */
  bound?: 'most' | 'least';
};

export type BenchGroup = () => Promise<Figure[]>;
