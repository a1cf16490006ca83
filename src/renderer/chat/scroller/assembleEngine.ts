/*
 * Builds the scroller's shared core and wires the machines that work on it. Machines ask for a
 * change through `core.commitFrame`, which hands the collected parties to the frame code, and that
 * code replaces the model and snapshot on the core. The closures look up `core` when they run and
 * not when they are made, so they see the latest state. Some of them also name constants that are
 * declared further down, which makes the order of construction matter.
 */
import { captureSavedPosition } from './anchors/savedPosition.ts';
import type { ScrollerCore } from './core.ts';
import type { ScrollerEnvironment } from './environment.ts';
import { commitFrame, type FrameParties } from './frame/commitFrame.ts';
import { PublishListeners } from './frame/publishListeners.ts';
import { createHeldReplay } from './input/heldReplay.ts';
import { createInputTracker } from './input/inputTracker.ts';
import { createScrollingState } from './input/scrollingState.ts';
import { createScrollPath } from './input/scrollPath.ts';
import type { ModelState, Snapshot } from './layout/types.ts';
import { createMeasurements } from './measuring/measurements.ts';
import { ReadWidthEpoch } from './measuring/readWidthEpoch.ts';
import { createRowElements } from './measuring/rowElements.ts';
import { RowMeasurementObserver } from './measuring/rowObserver.ts';
import { createMotion } from './motion/motion.ts';
import type { ScrollerOptions } from './options.ts';
import { createSurface } from './surface/surface.ts';
import { createSurfaceBinding } from './surface/surfaceBinding.ts';

export type Engine = ReturnType<typeof assembleEngine>;

/** Makes the core, then each machine from the core and the machines before it. */
export function assembleEngine(
  env: ScrollerEnvironment,
  options: ScrollerOptions,
  model: ModelState,
  snapshot: Snapshot,
) {
  const publishListeners = new PublishListeners(env);
  const core: ScrollerCore = {
    env,
    surface: createSurface({ lastViewport: () => core.snapshot.geometry.viewport, onHide: savePosition }),
    options,
    model,
    snapshot,
    isMounted: false,
    lifecycleGeneration: 0,
    followState: options.followState ?? { kind: 'active' },
    navigation: { kind: 'idle' },
    userInputState: { kind: 'idle' },
    hasReaderMoved: false,
    heldMeasurements: [],
    followFrameOwedAtQuietInput: false,
    // `parties` is declared near the end of this function, so a factory that committed a frame
    // while being built would throw a ReferenceError.
    commitFrame: (proposals, source, commitOptions) => commitFrame(parties, proposals, source, commitOptions),
    publishInteraction: publishListeners.notify,
  };

  // A function declaration is hoisted, which lets the surface above take it as `onHide`. It reads
  // `core.options` on each call, so a restore slot that comes with replaced options is the one
  // written to.
  function savePosition() {
    const position = captureSavedPosition(core.snapshot.geometry, core.hasReaderMoved);
    // Without a position to save, the slot keeps what it had.
    if (position) core.options.restoreSlot?.set(position);
  }

  // The setting is read through the core at each call, because a commit may bring a model with
  // another config.
  const observer = new RowMeasurementObserver(env, () => core.model.config.deferObservesInResizeTurn);
  const rowElements = createRowElements(core, observer);
  const widthEpoch = new ReadWidthEpoch(options.epoch);
  // The position is saved before the interaction is published, so a listener that reads the slot
  // finds the new place.
  const scrolling = createScrollingState(core, () => {
    savePosition();
    core.publishInteraction();
  });
  const motion = createMotion(core, scrolling);
  const heldReplay = createHeldReplay(core);
  const scrollPath = createScrollPath(core, motion, scrolling, rowElements);
  const input = createInputTracker(core, motion, scrollPath, heldReplay);
  const binding = createSurfaceBinding(core, { motion, scrollPath, scrolling, input, observer, rowElements });
  const measurements = createMeasurements(core, {
    observer,
    rowElements,
    widthEpoch,
    readAhead: scrollPath.readAhead,
    // A surface height of 0 counts as hidden. The binding must exist before the measurements can
    // report to it.
    onSurfaceHeight: (heightPx) => binding.setShown(heightPx > 0),
  });
  const parties: FrameParties = { core, motion, heldReplay, rowElements, widthEpoch, publishListeners };
  return { ...parties, scrolling, scrollPath, input, binding, measurements, savePosition };
}
