import { type Clock, type Handle, realClock } from '../../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import type { AppHotkeysStore } from './appHotkeys.ts';
import { type Chord, parseChord } from './chord.ts';
import { detectPlatform, isModifierKey } from './keys.ts';
import { type ChordMatch, matchChord, normalizeKeyEvent } from './matchChord.ts';
import {
  type ChordRegistration,
  type HotkeyOptions,
  isEnabled,
  isRelevant,
  type Registration,
  resolveRegistrationConflict,
  type SequenceRegistration,
  yieldsFor,
} from './registration.ts';
import {
  arrangeScopes,
  globalScope,
  isSuspendedBy,
  noScopes,
  type ScopeActivation,
  type ScopesState,
} from './scopes.ts';
import { type HotkeyTarget, type ListenerOptions, TargetListeners } from './targetListeners.ts';

const defaultTimeoutMs = 1000;

type Registrations = ReadonlyMap<string, Registration>;

/**
 * Keeps the shortcuts and gives them their keys. Of several that match one press, the best match fires, and among
 * equals the one whose scope was activated last.
 */
export class HotkeyRegistry {
  readonly #clock: Clock;
  readonly #registrations = createCell<Registrations>(new Map());
  readonly #scopes = createCell<ScopesState>(noScopes);
  readonly #listeners = new TargetListeners((event, target, eventType, _options, ids) =>
    this.#dispatch(
      event,
      target,
      ids.map((id) => this.#registrations.get().get(id)),
      eventType,
    ),
  );
  readonly #resets = new Map<string, Handle>();
  readonly #handled = new WeakSet<Event>();
  /** Events whose default action a shortcut has prevented. */
  readonly #prevented = new WeakSet<Event>();
  readonly #appHotkeys = new Set<AppHotkeysStore>();
  #activations: readonly ScopeActivation[] = [];
  #lastOrder = 0;
  #lastId = 0;

  constructor(clock: Clock = realClock) {
    this.#clock = clock;
  }

  get registrations(): CellView<Registrations> {
    return this.#registrations;
  }

  get scopes(): CellView<ScopesState> {
    return this.#scopes;
  }

  /** A list is a sequence of presses. The result removes the shortcut. */
  register(
    hotkey: string | readonly string[],
    callback: (event: KeyboardEvent) => void,
    given: HotkeyOptions & { target?: HotkeyTarget } = {},
  ): { id: string; unregister(): void } {
    const { target = document, ...others } = given;
    const { scope = globalScope, eventType = 'keydown', platform = detectPlatform() } = others;
    const options = { ...others, scope, eventType, platform };
    const steps = typeof hotkey === 'string' ? [hotkey] : hotkey;
    const text = steps.join(' ');
    const chords = steps.map((step) => parseChord(step, platform));
    for (const existing of this.#registrations.get().values()) {
      const isSame =
        existing.target === target &&
        existing.options.eventType === eventType &&
        structuralEquals(chordsOf(existing), chords);
      // Scopes are there so that the same keys can mean several things.
      if (isSame && existing.options.scope === scope)
        resolveRegistrationConflict(existing.id, text, options.conflictBehavior ?? 'warn', this.#unregister);
    }

    const id = `hotkey-${++this.#lastId}`;
    const isSuspended = isSuspendedBy(this.#scopes.get(), scope);
    const common = { id, target, options, callback, isSuspended };
    const [first] = chords;
    if (!first) throw new Error('Sequence cannot be empty');
    this.#put(
      chords.length === 1
        ? { ...common, kind: 'chord', parsedChord: first, hasFired: false, activeMatch: null }
        : { ...common, kind: 'sequence', parsedSequence: chords, currentIndex: 0, lastKeyTime: 0 },
    );
    this.#listeners.add(target, listenerOptionsOf(options), id);
    return { id, unregister: () => this.#unregister(id) };
  }

  activateScope(scope: string, { parent = globalScope, exclusive = false }: ScopeOptions = {}): () => void {
    if (scope === globalScope) return () => {};
    const allow = exclusive === true ? [] : exclusive === false ? null : exclusive.allow;
    if (allow && this.#activations.some((other) => other.scope === scope && other.allow))
      console.warn(
        `Exclusive hotkey scope '${scope}' is already active. Hotkeys from both activations will fire; give each a unique scope.`,
      );
    const activation = { scope, parent, allow, order: ++this.#lastOrder };
    this.#arrange([...this.#activations, activation]);
    return () => this.#arrange(this.#activations.filter((other) => other !== activation));
  }

  /** Fires a shortcut as if its keys had been pressed. */
  triggerRegistration(id: string): boolean {
    const registration = this.#registrations.get().get(id);
    if (!registration) return false;
    const chord =
      registration.kind === 'chord' ? registration.parsedChord : registration.parsedSequence.at(-1)!;
    registration.callback(
      new KeyboardEvent(registration.options.eventType, {
        ...(chord.key === undefined ? { code: chord.code } : { key: chord.key }),
        ctrlKey: chord.ctrl,
        shiftKey: chord.shift,
        altKey: chord.alt,
        metaKey: chord.meta,
        bubbles: true,
        cancelable: true,
      }),
    );
    return true;
  }

  /** Whether the event is the next step of a sequence that somebody has begun to type. */
  continuesSequence(event: KeyboardEvent): boolean {
    if (this.#isIgnored(event) || isNoStep(event)) return false;
    const path = event.composedPath();
    return [...this.#registrations.get().values()].some(
      (one) =>
        one.kind === 'sequence' &&
        one.currentIndex > 0 &&
        isEnabled(one) &&
        one.options.eventType === event.type &&
        !this.#isExpired(one) &&
        path.includes(one.target) &&
        !yieldsFor(event, one) &&
        matchChord(event, one.parsedSequence[one.currentIndex]!, one.options.platform).matched,
    );
  }

  /** Makes known which shortcuts people can choose for themselves. */
  joinAppHotkeys(store: AppHotkeysStore): () => void {
    this.#appHotkeys.add(store);
    return () => void this.#appHotkeys.delete(store);
  }

  get appHotkeys(): readonly AppHotkeysStore[] {
    return [...this.#appHotkeys];
  }

  destroy(): void {
    this.#listeners.destroy();
    for (const timer of this.#resets.values()) timer.dispose();
    this.#resets.clear();
    this.#registrations.set(new Map());
  }

  /** Somebody outside of this layer has used the key. */
  #isIgnored(event: KeyboardEvent): boolean {
    return event.defaultPrevented && !this.#prevented.has(event);
  }

  #prevent(event: KeyboardEvent): void {
    if (event.defaultPrevented) return;
    event.preventDefault();
    this.#prevented.add(event);
  }

  #put(...changed: readonly Registration[]): void {
    if (changed.length === 0) return;
    this.#registrations.update((all) => new Map([...all, ...changed.map((one) => [one.id, one] as const)]));
  }

  readonly #unregister = (id: string): void => {
    const registration = this.#registrations.get().get(id);
    if (!registration) return;
    this.#listeners.remove(registration.target, listenerOptionsOf(registration.options), id);
    this.#resets.get(id)?.dispose();
    this.#resets.delete(id);
    this.#registrations.update((all) => new Map([...all].filter(([other]) => other !== id)));
  };

  #arrange(activations: readonly ScopeActivation[]): void {
    this.#activations = activations;
    const scopes = arrangeScopes(activations);
    this.#scopes.set(scopes);
    this.#put(
      ...[...this.#registrations.get().values()].map((one) => ({
        ...one,
        isSuspended: isSuspendedBy(scopes, one.options.scope),
      })),
    );
  }

  #dispatch(
    event: KeyboardEvent,
    target: HotkeyTarget,
    found: readonly (Registration | undefined)[],
    eventType: string,
  ): void {
    const ours = found.filter((one) => one !== undefined);
    const chords = ours.filter((one) => one.kind === 'chord');
    if (eventType === 'keyup') this.#unlatch(chords, event);
    const ofType = ours.filter((one) => one.options.eventType === eventType);
    this.#dispatchChords(
      event,
      target,
      ofType.filter((one) => one.kind === 'chord'),
    );
    this.#dispatchSequences(
      event,
      target,
      ofType.filter((one) => one.kind === 'sequence'),
    );
  }

  #unlatch(chords: readonly ChordRegistration[], event: KeyboardEvent): void {
    this.#put(
      ...chords
        .filter((one) => {
          const { key, code } = normalizeKeyEvent(event, one.options.platform);
          return one.hasFired && (one.activeMatch?.code === code || one.activeMatch?.key === key);
        })
        .map((one) => ({ ...one, hasFired: false, activeMatch: null })),
    );
  }

  #dispatchChords(event: KeyboardEvent, target: HotkeyTarget, chords: readonly ChordRegistration[]): void {
    if (this.#isIgnored(event) || this.#handled.has(event)) return;
    const matches: { one: ChordRegistration; match: ChordMatch & { matched: true } }[] = [];
    let isBlocked = false;
    for (const one of chords) {
      const takesPart = isEnabled(one) || one.options.preventDefault === 'always';
      if (!takesPart || !isRelevant(event, target) || yieldsFor(event, one)) continue;
      const match = matchChord(event, one.parsedChord, one.options.platform);
      if (!match.matched) continue;
      if (isEnabled(one)) matches.push({ one, match });
      else isBlocked = true;
    }
    if (matches.length === 0) {
      if (isBlocked && !this.#isWanted(event)) this.#prevent(event);
      return;
    }

    const bestScore = Math.max(...matches.map(({ match }) => match.score));
    const best = matches.filter(({ match }) => match.score === bestScore);
    const precedenceOf = ({ one }: { one: Registration }) =>
      this.#scopes.get().active.indexOf(one.options.scope);
    const highest = Math.max(...best.map(precedenceOf));
    for (const candidate of best) {
      if (precedenceOf(candidate) === highest)
        this.#fireChord(candidate.one.id, event, candidate.match.identity);
    }
  }

  /** Whether a shortcut that is not suspended has a use for the key, on whatever target. */
  #isWanted(event: KeyboardEvent): boolean {
    const path = event.composedPath();
    return [...this.#registrations.get().values()].some((one) => {
      if (!isEnabled(one) || one.options.eventType !== event.type || !path.includes(one.target)) return false;
      const chords: readonly (Chord | undefined)[] =
        one.kind === 'chord'
          ? [one.parsedChord]
          : [one.parsedSequence[one.currentIndex], one.parsedSequence[0]];
      return chords.some((chord) => chord && matchChord(event, chord, one.options.platform).matched);
    });
  }

  #fireChord(id: string, event: KeyboardEvent, identity: { key: string; code: string }): void {
    // A shortcut that fired before this one may have removed it.
    const one = this.#registrations.get().get(id);
    if (one?.kind !== 'chord') return;
    this.#applyOptions(one, event);
    if (one.options.requireReset && event.type === 'keydown') {
      // A key that is pressed anew was released before, perhaps in another window.
      if (one.hasFired && (event.repeat || one.activeMatch?.code !== identity.code)) return;
      this.#put({ ...one, hasFired: true, activeMatch: identity });
    }
    one.callback(event);
  }

  #applyOptions({ options }: Registration, event: KeyboardEvent): void {
    if (options.preventDefault !== false) this.#prevent(event);
    if (!options.stopPropagation) return;
    event.stopPropagation();
    this.#handled.add(event);
  }

  #dispatchSequences(
    event: KeyboardEvent,
    target: HotkeyTarget,
    sequences: readonly SequenceRegistration[],
  ): void {
    if (this.#isIgnored(event)) {
      this.#advance([...this.#registrations.get().values()].filter(isUnderWay).map(toStart));
      return;
    }
    if (isNoStep(event)) return;
    const steps = sequences
      .filter((one) => isEnabled(one) && isRelevant(event, target) && !yieldsFor(event, one))
      .map((one) => this.#step(this.#isExpired(one) ? toStart(one) : one, event));
    const bestScore = Math.max(...steps.map(({ score }) => score));
    const next = steps.map(({ one, nextIndex, score }) =>
      score > 0 && score === bestScore
        ? { ...one, currentIndex: nextIndex, lastKeyTime: this.#clock.now() }
        : toStart(one),
    );
    const isComplete = (one: SequenceRegistration) => one.currentIndex === one.parsedSequence.length;
    const completed = next.filter(isComplete);
    for (const one of completed) this.#applyOptions(one, event);
    if (next.some((one) => isUnderWay(one) && !isComplete(one) && one.options.preventDefault))
      this.#prevent(event);
    this.#advance(next.map((one) => (isComplete(one) ? toStart(one) : one)));
    for (const { id } of completed) this.#registrations.get().get(id)?.callback(event);
  }

  /** A press that doesn't go on with the sequence may begin it anew. */
  #step(one: SequenceRegistration, event: KeyboardEvent) {
    const scoreAt = (index: number) =>
      matchChord(event, one.parsedSequence[index]!, one.options.platform).score;
    const score = scoreAt(one.currentIndex);
    return score > 0 || one.currentIndex === 0
      ? { one, nextIndex: one.currentIndex + 1, score }
      : { one, nextIndex: 1, score: scoreAt(0) };
  }

  #isExpired({ currentIndex, lastKeyTime, options }: SequenceRegistration): boolean {
    return currentIndex > 0 && this.#clock.now() - lastKeyTime > (options.timeout ?? defaultTimeoutMs);
  }

  #advance(sequences: readonly SequenceRegistration[]): void {
    this.#put(...sequences);
    for (const { id, currentIndex, options } of sequences) {
      this.#resets.get(id)?.dispose();
      this.#resets.delete(id);
      if (currentIndex === 0) continue;
      const reset = () => {
        const one = this.#registrations.get().get(id);
        if (one?.kind === 'sequence') this.#advance([toStart(one)]);
      };
      this.#resets.set(
        id,
        createDelayPolicy({
          name: 'hotkey-sequence',
          delayMs: (options.timeout ?? defaultTimeoutMs) + 1,
          clock: this.#clock,
        }).arm(reset),
      );
    }
  }
}

export interface ScopeOptions {
  parent?: string;
  /** Suspends every scope outside of this one, except those allowed. */
  exclusive?: boolean | { allow: readonly string[] };
}

const listenerOptionsOf = ({ capture = false }: HotkeyOptions): ListenerOptions => ({
  capture,
  passive: false,
});

const isNoStep = (event: KeyboardEvent) =>
  event.repeat || normalizeKeyEvent(event).isComposing || isModifierKey(event.key);

const isUnderWay = (one: Registration): one is SequenceRegistration =>
  one.kind === 'sequence' && one.currentIndex > 0;

const chordsOf = (one: Registration): readonly Chord[] =>
  one.kind === 'chord' ? [one.parsedChord] : one.parsedSequence;

const toStart = (one: SequenceRegistration): SequenceRegistration => ({ ...one, currentIndex: 0 });
