import { invariant } from '../../foundation/errors/invariant.ts';
import { mainRpcEdge } from '../../contracts/host/mainEdge.ts';
import type { HostArea, MainEdgeHandlers } from '../hostArea.ts';

export type ServingArea = Pick<HostArea, 'name' | 'handlers'>;

/** Joins the areas' handlers. A method in two of them ends the start, and so does one in none. */
export function createMainEdgeHandlers(areas: readonly ServingArea[]): MainEdgeHandlers {
  const owners = new Map<string, string>();
  const served: Partial<MainEdgeHandlers> = {};
  for (const { name, handlers } of areas)
    for (const handler of handlers) {
      for (const method of Object.keys(handler)) {
        const owner = owners.get(method);
        invariant(owner === undefined, () => `"${method}" is served by the areas ${owner} and ${name}`);
        owners.set(method, name);
      }
      Object.assign(served, handler);
    }
  for (const method of Object.keys(mainRpcEdge.methods))
    invariant(owners.has(method), () => `"${method}" is served by no area`);
  return served as MainEdgeHandlers;
}
