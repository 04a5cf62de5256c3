export type Method = 'get' | 'post' | 'head';

/** Which requests a handler is for. The query of its address says nothing. */
export interface Route {
  method: Method;
  /** Absent: on any host. */
  origin?: string;
  /** A last "*path" stands for any rest. */
  path: string;
}

const ANY_REST = /\/\*path$/;
const withoutLastSlash = (path: string) => path.replace(/\/$/, '');

export function routeOf(method: Method, url: string): Route {
  const { origin, pathname: path } = new URL(url);
  return { method, origin, path };
}

export function isOnRoute({ method, origin, path }: Route, request: { method: string; url: string }): boolean {
  const asked = new URL(request.url);
  if (request.method.toLowerCase() !== method || (origin !== undefined && origin !== asked.origin)) return false;
  const [wanted, actual] = [path, asked.pathname].map(withoutLastSlash) as [string, string];
  return ANY_REST.test(wanted) ? `${actual}/`.startsWith(wanted.replace(ANY_REST, '/')) : actual === wanted;
}
