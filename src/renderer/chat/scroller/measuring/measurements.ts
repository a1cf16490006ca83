import type { ScrollerCore } from '../core.ts';
import type { ResizeEntry } from '../environment.ts';
import { type OptionCommit, prepareOptionUpdate } from '../frame/optionUpdate.ts';
import { measuredPartOf, normalizePx } from '../layout/rowParts.ts';
import type { LayoutEpoch } from '../layout/types.ts';
import { ObservedHeights } from './observedHeights.ts';
import type { ReadWidthEpoch } from './readWidthEpoch.ts';
import type { RowElements } from './rowElements.ts';
import type { RowMeasurementObserver } from './rowObserver.ts';
import {
  type CommitSource,
  collectVerificationProposals,
  type MeasurementSample,
  verificationFromSample,
} from './verificationProposals.ts';

interface MeasurementDeps {
  observer: RowMeasurementObserver;
  rowElements: RowElements;
  widthEpoch: ReadWidthEpoch;
  readAhead(): void;
  onSurfaceHeight(heightPx: number): void;
}

/** Resize callbacks only queue samples. One microtask later, still before the paint, they become one frame. */
export function createMeasurements(core: ScrollerCore, deps: MeasurementDeps) {
  const { env, surface } = core;
  const { observer, rowElements, widthEpoch } = deps;
  const observedHeights = new ObservedHeights(env);
  const pendingMeasurements = new Map<string, MeasurementSample>();
  let latestMeasurementOrder = 0;
  let viewportResizePending = false;
  let observerDrainScheduled = false;

  function enqueueMeasurement(element: Element, heightPx: number) {
    const rowId = rowElements.rowIdOf(element);
    if (rowId === undefined) return;
    const model = core.model.modelsById.get(rowId);
    const source = rowElements.measurement.get(rowId);
    if (!model || !source || !measuredPartOf(model)) return;
    pendingMeasurements.set(rowId, {
      rowId,
      revision: model.revision,
      epochId: (widthEpoch.current() ?? core.snapshot.geometry.epoch).id,
      heightPx: normalizePx(heightPx),
      measurementOrder: ++latestMeasurementOrder,
      atMs: env.now(),
      source,
    });
  }

  function observeSurface(element: HTMLElement, heightPx: number) {
    deps.onSurfaceHeight(heightPx);
    if (heightPx <= 0) return;
    viewportResizePending = true;
    const widthPx = core.options.readContentWidthPx?.(element);
    if (widthPx !== undefined) widthEpoch.observe(widthPx);
  }

  function handleResizeObservations(entries: readonly ResizeEntry[]) {
    for (const { target, heightPx } of entries) observedHeights.record(target, heightPx);
    if (!core.isMounted) return;
    // The surface first, whatever the order: its width says which epoch the rows were measured in.
    const { element } = surface;
    const ofSurface = entries.findLast(({ target }) => target === element);
    if (element && ofSurface) observeSurface(element, ofSurface.heightPx);
    if (surface.readable()) for (const { target, heightPx } of entries) enqueueMeasurement(target, heightPx);
    scheduleObserverDrain();
  }

  function scheduleObserverDrain() {
    if (observerDrainScheduled) return;
    observerDrainScheduled = true;
    const generation = core.lifecycleGeneration;
    env.queueObserverMicrotask(() => {
      observerDrainScheduled = false;
      if (!core.isMounted) return;
      if (generation === core.lifecycleGeneration) observer.turn(drainObserverBatch);
      else scheduleObserverDrain();
    });
  }

  function drainObserverBatch() {
    env.publishObserverUpdate(deps.readAhead);
    const wasResized = viewportResizePending;
    const samples = [...pendingMeasurements.values()];
    viewportResizePending = false;
    pendingMeasurements.clear();

    const { geometry } = core.snapshot;
    const epoch = widthEpoch.current();
    if (epoch && epoch.id !== geometry.epoch.id) return commitReadWidthEpoch(epoch, samples);

    const wereRowsReleased = widthEpoch.release();
    const proposals = samples.flatMap((sample) => {
      const isCurrent = rowElements.measurement.get(sample.rowId) === sample.source;
      const model = core.model.modelsById.get(sample.rowId);
      return verificationFromSample(sample, model, geometry, isCurrent, { kind: 'committed' }) ?? [];
    });
    if (proposals.length > 0 || wasResized || wereRowsReleased)
      core.commitFrame(proposals, 'observer', { publish: 'later' });
  }

  function commitReadWidthEpoch(epoch: LayoutEpoch, samples: readonly MeasurementSample[]) {
    core.options = { ...core.options, epoch };
    const update = prepareOptionUpdate(core.model, core.snapshot.geometry, core.options, false);
    if (update.kind === 'unchanged') return;
    // Only the band's rows: during a long drag the retained ones would otherwise pile up.
    const { firstIndex, lastIndex, rows } = core.snapshot.window;
    widthEpoch.retain(
      rows.filter(({ index }) => index >= firstIndex && index <= lastIndex).map(({ rowId }) => rowId),
    );
    commitOptionUpdate(update, { kind: 'surface-fold', epochId: epoch.id, samples });
    // Rows outside the band are observed again, since that leads to the pass that lets them go.
    rowElements.observeAgain(widthEpoch.keepOutsideBand(core.snapshot));
  }

  function commitOptionUpdate(
    { next, proposals, structureChanged, epochChanged }: OptionCommit,
    source: CommitSource,
  ) {
    const collected = collectVerificationProposals({
      source,
      previous: core.model,
      next,
      geometry: core.snapshot.geometry,
      elements: rowElements.measurement,
      epochChanged,
      sampler: observedHeights.sampler(next.config, surface.isHidden),
      lastObservedHeightPx: observedHeights.read,
      measurementOrder: latestMeasurementOrder,
      nowMs: env.now(),
    });
    latestMeasurementOrder = collected.measurementOrder;
    const all = proposals.concat(collected.proposals);
    if (source.kind === 'host') core.commitFrame(all, 'options', { model: next });
    else core.commitFrame(all, 'observer', { model: next, publish: 'later' });
    if (structureChanged) rowElements.pruneRowState();
    rowElements.observeAgain(collected.observeAgain);
  }

  return {
    commitOptionUpdate,
    start() {
      observer.ensure(handleResizeObservations);
      rowElements.observeAgain();
    },
    stop() {
      observer.disconnect();
      pendingMeasurements.clear();
      viewportResizePending = false;
      widthEpoch.release();
    },
  };
}
