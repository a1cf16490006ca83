import { attemptSync } from '../../../../foundation/attemptSync.ts';
import type { EntrypointErrorEvent } from '../../faultReports.ts';
import type { EntrypointCatalog } from '../entrypointCatalog.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import type { Stacks } from '../state/navigationState.ts';
import type { AvailabilityCause, TimingMeasures } from '../timingMeasures.ts';

export interface LinkAvailabilityDeps {
  readonly catalog: EntrypointCatalog;
  readonly deps: object;
  readonly measures: TimingMeasures;
  onEntrypointError(event: EntrypointErrorEvent): void;
}

export type IsAvailable = (link: EntrypointLink, cause?: AvailabilityCause) => boolean;

/**
 * Whether a link can be shown now. Its ancestors count too, since their layouts stand around it, and so do its
 * parameters: they may come from an address, or from an older version of the app.
 */
export const createLinkAvailability =
  ({ catalog, deps, measures, onEntrypointError }: LinkAvailabilityDeps): IsAvailable =>
  ({ entrypointId, surface, params }, cause = 'open') => {
    const entrypoint = catalog.entrypointsById[entrypointId];
    if (entrypoint?.surface !== surface) return false;
    const startMs = measures.active ? measures.now() : null;
    let policies = 0;
    const check = attemptSync(() => {
      const isOptional = params === undefined && entrypoint.params?.optional === true;
      const fits = isOptional || (entrypoint.params?.check(params, ['params']).ok ?? params === undefined);
      const isOpen = (id: string) => {
        policies++;
        return catalog.entrypointsById[id]?.availability(deps);
      };
      return fits && entrypoint.path.every(isOpen);
    });
    if (startMs !== null) {
      const detail = { kind: 'availability', cause, paths: entrypoint.path.length, policies } as const;
      measures.record({ startMs, durationMs: measures.now() - startMs, detail });
    }
    if (check.ok) return check.value;
    onEntrypointError({ entrypointId, surface, phase: 'availability', error: check.error });
    return false;
  };

/** What the surfaces show while nothing is open there. */
export const idleStacks = ({ entrypoints, surfaces }: EntrypointCatalog, isAvailable: IsAvailable): Stacks =>
  Object.fromEntries(
    Object.keys(surfaces.kinds).map((name) => [
      name,
      entrypoints
        .filter(({ index, surface }) => index && surface === name)
        .map(({ handle }) => handle.link())
        .filter((link) => isAvailable(link, 'facts')),
    ]),
  );
