import type { Stop } from '../../../foundation/ports/listeners.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ScrollAnchor } from './anchors/anchors.ts';
import { assembleEngine, type Engine } from './assembleEngine.ts';
import type { ScrollerEnvironment } from './environment.ts';
import { planFirstFrame } from './frame/firstFrame.ts';
import { scrollIntent } from './frame/frameProposals.ts';
import { intentForPendingAnchor, type OptionCommit, prepareOptionUpdate } from './frame/optionUpdate.ts';
import { observeUserInput } from './input/frameInput.ts';
import type { Snapshot } from './layout/types.ts';
import { distanceFromBottomOf, isPinned } from './layout/viewport.ts';
import type { MeasurementBox, RowRefs } from './measuring/rowElements.ts';
import type { NavigationRequest, NavigationStart } from './motion/navigationState.ts';
import type { ScrollerOptions } from './options.ts';
import { bottomPinOf } from './pin/bottomPin.ts';
import type { InteractionState, ScrollerHost } from './scrollerHost.ts';
import { assertUnbound } from './surface/surface.ts';

export class TranscriptScroller implements ScrollerHost {
  readonly #engine: Engine;
  #scrollElement: HTMLElement | null = null;
  /** A saved position whose row hasn't been loaded yet. */
  #pendingAnchor: ScrollAnchor | undefined;
  #replanAfterRemount = false;

  constructor(env: ScrollerEnvironment, options: ScrollerOptions) {
    const { model, snapshot, pendingAnchor } = planFirstFrame(options);
    this.#engine = assembleEngine(env, options, model, snapshot);
    this.#pendingAnchor = pendingAnchor;
  }

  get snapshot(): Snapshot {
    return this.#engine.core.snapshot;
  }

  mount(): void {
    const { core, measurements, binding, heldReplay } = this.#engine;
    if (core.isMounted) return;
    if (this.#scrollElement) assertUnbound(this.#scrollElement);
    core.isMounted = true;
    core.lifecycleGeneration++;
    measurements.start();
    if (this.#scrollElement) binding.attachScrollElement(this.#scrollElement);
    if (this.#replanAfterRemount) core.commitFrame([], 'options');
    this.#replanAfterRemount = false;
    heldReplay.scheduleHeldReplay();
  }

  unmount(): void {
    const { core, motion, measurements, binding, heldReplay, publishListeners, savePosition } = this.#engine;
    if (!core.isMounted) return;
    savePosition();
    this.#replanAfterRemount = core.navigation.kind !== 'idle' || core.followState.kind !== 'active';
    core.isMounted = false;
    core.lifecycleGeneration++;
    motion.navigator.endActive({ kind: 'disposed' }, { kind: 'none' });
    core.followState = { kind: 'active' };
    core.userInputState = { kind: 'idle' };
    binding.detachScrollElement();
    measurements.stop();
    heldReplay.cancel();
    publishListeners.cancel();
  }

  update(hostOptions: ScrollerOptions): void {
    const { core, motion, measurements, binding, scrollPath, widthEpoch } = this.#engine;
    scrollPath.readAhead();
    const before = core.options;
    const { geometry } = core.snapshot;
    const options = widthEpoch.forHost(hostOptions, geometry.epoch);
    const haveSettingsChanged =
      !structuralEquals(options.window, before.window) || !structuralEquals(options.config, before.config);
    const update = prepareOptionUpdate(core.model, geometry, options, haveSettingsChanged);
    core.options = options;
    if (options.surfaceHidden) binding.setShown(false);

    const { followState = core.followState } = options;
    const hasFollowChanged = followState.kind !== core.followState.kind;
    if (hasFollowChanged && followState.kind === 'suspended') motion.follow.cancelFollowUnlessNavigating();
    core.followState = followState;

    if (update.kind === 'commit')
      measurements.commitOptionUpdate(this.#withPendingAnchor(update), {
        kind: 'host',
        epochId: options.epoch.id,
      });
    else if (hasFollowChanged && followState.kind === 'active') core.commitFrame([], 'options');
    if (before.surfaceHidden && !options.surfaceHidden) binding.setShown(true);
  }

  #withPendingAnchor(update: OptionCommit): OptionCommit {
    if (this.#engine.core.hasReaderMoved) this.#pendingAnchor = undefined;
    const intent =
      this.#pendingAnchor &&
      update.structureChanged &&
      intentForPendingAnchor(this.#pendingAnchor, update.next);
    if (!intent) return update;
    this.#pendingAnchor = undefined;
    return { ...update, proposals: [...update.proposals, intent] };
  }

  readonly bindScrollElement = (element: HTMLElement | null): void => {
    const { core, binding } = this.#engine;
    if (element === this.#scrollElement) return;
    if (element && core.isMounted) assertUnbound(element);
    binding.detachScrollElement();
    this.#scrollElement = element;
    if (element && core.isMounted) binding.attachScrollElement(element);
  };

  rowRefs(rowId: string): RowRefs {
    return this.#engine.rowElements.refsOf(rowId);
  }

  setOuterElement(rowId: string, element: HTMLElement | null): void {
    this.#engine.rowElements.setOuterElement(rowId, element);
  }

  setMeasurementElement(rowId: string, element: HTMLElement | null, box: MeasurementBox): void {
    this.#engine.rowElements.setMeasurementElement(rowId, element, box);
  }

  navigate(request: NavigationRequest): NavigationStart {
    this.#engine.scrollPath.readAhead();
    return this.#engine.motion.navigator.navigate(request);
  }

  keepRowOnce(rowId: string): void {
    const { core } = this.#engine;
    const topPx = core.snapshot.geometry.offsetOf(rowId);
    if (topPx === undefined) return;
    // Where it is seen: a move whose event is still to come may have led so near the end that the next frame goes there.
    const edgeOffsetPx = topPx - core.surface.readScrollTopPx();
    core.commitFrame([scrollIntent({ kind: 'row', rowId, edgeOffsetPx })], 'input');
  }

  interruptForUserGesture(scrollTopPx: number): void {
    this.#engine.input.interruptForUserGesture(scrollTopPx);
  }

  writeUserInputProxyOffset(scrollTopPx: number): void {
    this.#engine.input.writeUserInputProxyOffset(scrollTopPx);
  }

  probe(): void {
    this.#engine.binding.syncViewport();
  }

  isAwaitingSavedRow(): boolean {
    return this.#pendingAnchor !== undefined && !this.#engine.core.hasReaderMoved;
  }

  getInteractionState(): InteractionState {
    const { core, motion, scrolling, scrollPath } = this.#engine;
    const user = observeUserInput(core);
    return {
      isScrolling: scrolling.isScrolling,
      isUserInputActive: user.state.kind !== 'idle',
      scrollInputCount: scrollPath.scrollInputCount,
      direction: user.direction,
      bottomPin: bottomPinOf(core.snapshot.geometry),
      follow: core.followState,
      navigation: core.navigation,
      latestNavigationCompletion: motion.navigator.latestNavigationCompletion,
    };
  }

  readonly subscribe = (fn: () => void): Stop => this.#engine.publishListeners.listeners.add(fn);

  readonly subscribeEveryPublish = (fn: () => void): Stop =>
    this.#engine.publishListeners.everyPublish.add(fn);

  readonly bottom = {
    subscribe: this.subscribe,
    isPinnedToBottom: (): boolean => isPinned(this.snapshot.geometry),
    distanceFromBottomPx: (): number => distanceFromBottomOf(this.snapshot.geometry),
  };
}
