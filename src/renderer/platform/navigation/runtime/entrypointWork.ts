import type { EntrypointErrorEvent } from '../../faultReports.ts';
import type { Entrypoint } from '../catalog/entrypoint.ts';
import type { LoaderOutcome, RunContext } from '../entrypointHandlers.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import type { TimingDetail, TimingMeasures } from '../timingMeasures.ts';

/** Runs what entrypoints declare to be done before they are shown. */
export interface EntrypointWork {
  preload(entrypoint: Entrypoint, link: EntrypointLink, context: RunContext): void;
  /** Never rejects. */
  load(entrypoint: Entrypoint, link: EntrypointLink, context: RunContext): Promise<LoaderOutcome>;
}

export interface EntrypointWorkDeps {
  readonly measures: TimingMeasures;
  onEntrypointError(event: EntrypointErrorEvent): void;
}

export function createEntrypointWork({ measures, onEntrypointError }: EntrypointWorkDeps): EntrypointWork {
  const record = (startMs: number | null, detail: TimingDetail) => {
    if (startMs !== null) measures.record({ startMs, durationMs: measures.now() - startMs, detail });
  };
  const start = () => (measures.active ? measures.now() : null);

  return {
    preload(entrypoint, link, context) {
      if (!entrypoint.preload) return;
      const { id: entrypointId, surface } = entrypoint;
      const startMs = start();
      const settle = (outcome: 'returned' | 'resolved' | 'rejected' | 'threw', error?: unknown) => {
        record(startMs, { kind: 'preload', entrypointId, cause: context.cause, outcome });
        const hasFailed = outcome === 'rejected' || outcome === 'threw';
        if (hasFailed && !context.signal.aborted)
          onEntrypointError({ entrypointId, surface, phase: 'preload', error });
      };
      try {
        const result = entrypoint.preload(link, context);
        if (!isPromise(result)) return settle('returned');
        result.then(
          () => settle('resolved'),
          (error: unknown) => settle('rejected', error),
        );
      } catch (error) {
        settle('threw', error);
      }
    },
    async load(entrypoint, link, context) {
      const startMs = start();
      let outcome: LoaderOutcome;
      try {
        outcome = (await entrypoint.loader?.(link, context)) ?? { kind: 'value' };
      } catch (reason) {
        outcome = { kind: 'rejected', reason };
      }
      const { id: entrypointId } = entrypoint;
      record(startMs, { kind: 'loader', entrypointId, cause: context.cause, outcome: outcome.kind });
      return outcome;
    },
  };
}

const isPromise = (value: unknown): value is Promise<unknown> =>
  typeof value === 'object' && value !== null && 'then' in value && typeof value.then === 'function';
