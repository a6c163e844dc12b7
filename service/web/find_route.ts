import type { Route, Routes } from './call.ts';

interface FoundRoute {
  readonly route: Route | null;
  /** The path in the form of its route: a token is nothing for a log. */
  readonly path: string;
  readonly token?: string;
}

/**
 * Finds the route of a request. `{token}` in the name of a route stands for that part of an address, a "*" at its end
 * for all that has no route of its own.
 */
export function findRoute(routes: Routes, method: string | undefined, path: string): FoundRoute {
  const find = (name: string) => (Object.hasOwn(routes, name) ? routes[name] : null) ?? null;
  const [, before, token = '', after] = /^(\/\w+\/)([\w-]+)(\/[\w-]+)$/.exec(path) ?? [];
  const pattern = `${before}{token}${after}`;
  const route = find(`${method} ${pattern}`);
  if (route) return { route, path: pattern, token };
  return { route: find(`${method} ${path}`) ?? find(`${method} ${path.replace(/[^/]*$/, '*')}`), path };
}
