import { type IStringifyOptions, stringify } from 'qs';

/** Adds a query to a path; an empty record leaves a bare "?". */
export function combinePathAndParams(
  path: string,
  params?: object | null,
  options?: IStringifyOptions<boolean>,
): string {
  return params ? `${path}?${stringify(params, options)}` : path;
}
