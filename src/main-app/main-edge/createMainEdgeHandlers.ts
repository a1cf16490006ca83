import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import { mainRpcEdge, type MainEdgeMethod } from '../../contracts/host/mainEdge.ts';
import type { HostArea, MainEdgeHandlers } from '../hostArea.ts';

/** Pages show a feature that is refused with this code as unavailable, and not as broken. */
export const UNAVAILABLE = 'source/capability-unavailable';

export interface MainEdgeHandlerTable {
  appWindow: MainEdgeHandlers;
  notServed: MainEdgeMethod[];
}

/** Joins the areas' handlers. A method in two of them ends the start. */
export function createMainEdgeHandlers(
  areas: readonly HostArea[],
  onNotServed: (method: MainEdgeMethod) => void,
): MainEdgeHandlerTable {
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

  const notServed = (Object.keys(mainRpcEdge.methods) as MainEdgeMethod[]).filter(
    (method) => !owners.has(method),
  );
  const told = new Set<MainEdgeMethod>();
  const refuse = (method: MainEdgeMethod) => async () => {
    if (!told.has(method)) onNotServed(method);
    told.add(method);
    throw new EdgeCallFailure({ code: UNAVAILABLE, detail: 'This isn’t available in this version yet.' });
  };
  const refusals = Object.fromEntries(notServed.map((method) => [method, refuse(method)]));
  return { appWindow: { ...served, ...refusals } as MainEdgeHandlers, notServed };
}
