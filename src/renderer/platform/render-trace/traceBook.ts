import {
  RENDER_TRACE_VERSION,
  type RenderTrace,
  type RenderTraceMessage,
  type TraceMeasure,
  type TraceRoot,
  type TraceSpan,
} from '../../../contracts/host/renderTrace.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { sumOf } from '../../../foundation/sumOf.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { collectSpans } from './collectSpans.ts';
import { componentIdOf, FIBER_CAP, type Fiber } from './fibers.ts';
import type { Collector, EffectTiming } from './frameworkHook.ts';
import type { PresentedNote, RootNews } from './navigationRoots.ts';

/** A component whose own time is less than this is counted with its parent. */
const FLOOR_MS = 0.5;
const QUEUE_LENGTH = 50;
/** So near to each other, two roots are one: a click, and what it opened. */
const REFINE_MS = 50;
const QUIET_MS = 1000;
const LONGEST_MS = 10_000;
const MOST_SPANS = 2000;
const MOST_MEASURES = 500;

const roundMs = (ms: number) => Math.round(ms * 10) / 10;

export interface TraceStats {
  tracesUnexported: number;
  tracesWithoutCommits: number;
  droppedTraces: number;
  handlerMs: number;
}

interface OpenTrace {
  root: TraceRoot;
  ticket?: number | undefined;
  spans: TraceSpan[];
  effects: Map<string, TraceSpan>;
  measures: TraceMeasure[];
  folded: number;
  dropped: number;
  dismissedMs?: number | undefined;
  absorbedInputs: number;
  lastInputMs: number;
  /** A commit of it still has effects to run. */
  awaitsEffects: boolean;
  close?: { reason: RenderTrace['closedBy']; atMs: number };
}

/** Keeps the one trace that is open, and hands on those that are complete. */
export interface TraceBook extends Collector {
  readonly isOpen: boolean;
  readonly stats: TraceStats;
  /** The latest ones, for whoever looks at the page. */
  readonly latest: readonly RenderTrace[];
  takeRoot(news: RootNews | { root: TraceRoot; ticket?: number }): void;
  notePresented(note: PresentedNote): void;
  noteCommitted(entrypointId: string, atMs: number): void;
  noteDismissed(entrypointId: string): void;
  noteBoot(boot: { startMs: number; presentedMs: number | null }): void;
  record(measure: TraceMeasure): void;
  /** Takes the traces from now on, and those that wait. */
  connect(send: (message: string) => void): void;
  dispose(): void;
}

export function createTraceBook({ clock, sampleRate }: { clock: Clock; sampleRate: number }): TraceBook {
  const now = () => roundMs(clock.monotonicNow());
  const quiet = createDelayPolicy({ name: 'render-trace-quiet', delayMs: QUIET_MS, clock });
  const cap = createDelayPolicy({ name: 'render-trace-cap', delayMs: LONGEST_MS, clock });
  const [quietTimer, capTimer] = [createTimerSlot(), createTimerSlot()];
  const stats: TraceStats = { tracesUnexported: 0, tracesWithoutCommits: 0, droppedTraces: 0, handlerMs: 0 };
  const session = Math.floor(Math.random() * 36 ** 8).toString(36);
  let [traceCount, spanCount] = [0, 0];
  let open: OpenTrace | null = null;
  /** A closed trace that still waits for the effects of its last commit. */
  let waiting: OpenTrace | null = null;
  let boot: 'none' | 'open' | 'recorded' = 'none';
  let bootPresentedMs: number | null = null;
  let notes: PresentedNote[] = [];
  let latest: readonly RenderTrace[] = [];
  let outgoing: string[] = [];
  let send: ((message: string) => void) | null = null;
  let isOver = false;

  const flush = () => {
    if (!send) return;
    for (const message of outgoing) send(message);
    outgoing = [];
  };
  const post = (message: RenderTraceMessage) => {
    outgoing.push(JSON.stringify(message));
    if (outgoing.length > QUEUE_LENGTH) {
      outgoing.shift();
      stats.droppedTraces++;
    }
    flush();
  };
  const traceOf = (trace: OpenTrace, closedBy: RenderTrace['closedBy'], endMs: number): RenderTrace => {
    const { root, ticket, folded, dropped, measures, dismissedMs, absorbedInputs } = trace;
    const spans = [...trace.spans, ...trace.effects.values()];
    const commits = spans.filter(({ detail }) => detail.kind === 'commit');
    const ends = commits.map(({ startMs, durationMs }) => startMs + durationMs);
    const selfMs = spans.flatMap((span) => (span.detail.kind === 'render' ? span.selfMs : []));
    return {
      version: RENDER_TRACE_VERSION,
      id: `${session}-${++traceCount}`,
      root: root.kind === 'navigation' ? { ...root, absorbedInputs } : root,
      endMs: roundMs(Math.max(endMs, root.startMs)),
      epochOffsetMs: clock.now() - clock.monotonicNow(),
      closedBy,
      spans,
      folded,
      dropped,
      measures,
      lastCommitMs: roundMs(Math.max(0, ...ends.map((at) => at - root.startMs))),
      commitCount: commits.length,
      renderSelfMs: roundMs(sumOf(selfMs)),
      sampleRate,
      ...withoutAbsent({
        ticket,
        dismissedMs,
        presentedMs: root.kind === 'boot' ? (bootPresentedMs ?? undefined) : presentedMsOf(trace),
      }),
    };
  };
  const complete = (trace: OpenTrace) => {
    const { reason, atMs } = trace.close!;
    const lastEnd = Math.max(atMs, ...trace.spans.map(({ startMs, durationMs }) => startMs + durationMs));
    const record = traceOf(trace, reason, trace.awaitsEffects ? lastEnd : atMs);
    if (record.commitCount === 0 && record.presentedMs === undefined) {
      stats.tracesWithoutCommits++;
      return;
    }
    latest = [...latest, record].slice(-QUEUE_LENGTH);
    post(record);
  };
  const close = (reason: RenderTrace['closedBy']) => {
    const trace = open;
    open = null;
    quietTimer.clear();
    capTimer.clear();
    if (!trace || isOver) return;
    if (trace.root.kind === 'boot') {
      boot = 'recorded';
      // A page that has shown no view by now is waiting for its user, so its trace says nothing about the start.
      if (bootPresentedMs === null) stats.tracesUnexported++;
      else post({ boot: traceOf(trace, 'presented', now()) });
      return;
    }
    trace.close = { reason, atMs: now() };
    // Effects run soon after their commit, so a quiet page has none left.
    if (!trace.awaitsEffects || reason === 'quiet') return complete(trace);
    if (waiting) complete(waiting);
    waiting = trace;
  };
  const restartQuiet = () => quietTimer.arm(quiet.arm(() => close('quiet')));
  const begin = (root: TraceRoot, ticket?: number) => {
    open = {
      root,
      ticket,
      spans: [],
      effects: new Map(),
      measures: [],
      folded: 0,
      dropped: 0,
      absorbedInputs: 0,
      lastInputMs: Number.NEGATIVE_INFINITY,
      awaitsEffects: false,
    };
    capTimer.arm(cap.arm(() => close('cap')));
    if (root.kind !== 'boot') restartQuiet();
  };
  const refine = (trace: OpenTrace, root: TraceRoot, ticket: number | undefined) => {
    const startMs = Math.min(trace.root.startMs, root.startMs);
    if (rankOf(root) >= rankOf(trace.root)) {
      if (!hasSameTarget(trace.root, root)) trace.dismissedMs = undefined;
      trace.root = { ...root, startMs };
      trace.ticket = ticket ?? trace.ticket;
    }
    restartQuiet();
  };
  const add = (trace: OpenTrace, spans: readonly TraceSpan[]) => {
    const fitting = spans.slice(0, Math.max(0, MOST_SPANS - trace.spans.length));
    trace.spans.push(...fitting);
    trace.dropped += spans.length - fitting.length;
  };
  const timed = (work: () => void) => {
    const startedAt = clock.monotonicNow();
    work();
    stats.handlerMs += clock.monotonicNow() - startedAt;
  };

  const commit = (trace: OpenTrace, tree: Fiber, priority: Parameters<Collector['commit']>[1]) => {
    const id = ++spanCount;
    const collected = collectSpans(tree, {
      parent: id,
      fiberCap: FIBER_CAP,
      floorMs: FLOOR_MS,
      nextId: () => ++spanCount,
    });
    const spans = collected.spans.map((span) => ({
      ...span,
      startMs: roundMs(span.startMs),
      durationMs: roundMs(span.durationMs),
      selfMs: roundMs(span.selfMs),
    }));
    const endMs = now();
    const startMs = Math.min(endMs, ...spans.map((span) => span.startMs));
    trace.folded += collected.folded;
    add(trace, [
      {
        id,
        parent: null,
        startMs,
        durationMs: roundMs(endMs - startMs),
        selfMs: 0,
        detail: { kind: 'commit', priority, isCapped: collected.isCapped },
      },
      ...spans,
    ]);
    trace.awaitsEffects = true;
    if (trace.root.kind !== 'boot') restartQuiet();
    else if (bootPresentedMs !== null) close('presented');
  };
  const effect = (trace: OpenTrace, { phase, fiber, startMs, endMs, selfMs }: EffectTiming) => {
    let owner: Fiber | null = fiber;
    while (owner && componentIdOf(owner) === undefined) owner = owner.return;
    const component = owner ? componentIdOf(owner) : undefined;
    if (component === undefined) return;
    const key = `${phase} ${component}`;
    const known = trace.effects.get(key);
    if (!known && trace.effects.size >= FIBER_CAP) {
      trace.folded++;
      return;
    }
    const from = Math.min(startMs, known?.startMs ?? startMs);
    const to = Math.max(endMs, known ? known.startMs + known.durationMs : endMs);
    trace.effects.set(key, {
      id: known?.id ?? ++spanCount,
      parent: null,
      startMs: roundMs(from),
      durationMs: roundMs(to - from),
      selfMs: roundMs(selfMs + (known?.selfMs ?? 0)),
      detail: { kind: 'effect', component, phase },
    });
  };

  const book: TraceBook = {
    get isOpen() {
      return open !== null;
    },
    stats,
    get latest() {
      return latest;
    },
    takeRoot({ root: given, ticket }) {
      if (isOver) return;
      const root = { ...given, startMs: roundMs(given.startMs) };
      if (!open) return begin(root, ticket);
      if (open.root.kind === 'boot') return;
      const isSame = isSameRoot(open.root, root);
      if (isSame || Math.abs(root.startMs - open.root.startMs) <= REFINE_MS)
        return refine(open, isSame ? { ...root, startMs: open.root.startMs } : root, ticket);
      if (open.root.kind === 'navigation' && root.kind === 'interaction') {
        if (root.startMs - open.lastInputMs > REFINE_MS) open.absorbedInputs++;
        open.lastInputMs = root.startMs;
        return;
      }
      close('superseded');
      begin(root, ticket);
    },
    notePresented: (note) => void (notes = [...notes, note].slice(-QUEUE_LENGTH)),
    noteCommitted(entrypointId, atMs) {
      const note = notes.findLast((one) => one.entrypointId === entrypointId);
      if (!note) return;
      notes = notes.filter((one) => one.entrypointId !== entrypointId);
      const { surface, commitClass, startMs } = note;
      book.record({
        startMs,
        durationMs: atMs - startMs,
        detail: { kind: 'presented', entrypointId, surface, commitClass },
      });
    },
    noteDismissed(entrypointId) {
      if (open?.root.kind === 'navigation' && open.root.entrypointId === entrypointId)
        open.dismissedMs = now();
    },
    noteBoot({ startMs, presentedMs }) {
      if (isOver || boot === 'recorded') return;
      if (presentedMs === null) {
        if (boot !== 'none' || open) return;
        boot = 'open';
        return begin({ kind: 'boot', startMs: roundMs(startMs) });
      }
      bootPresentedMs = roundMs(presentedMs);
      // An open boot trace ends with the commit that presented the view, which is reported in a moment.
      if (boot === 'open') return;
      boot = 'recorded';
      const none = { spans: [], measures: [], effects: new Map<string, TraceSpan>(), folded: 0, dropped: 0 };
      const trace: OpenTrace = {
        ...none,
        root: { kind: 'boot', startMs: roundMs(startMs) },
        absorbedInputs: 0,
        lastInputMs: 0,
        awaitsEffects: false,
      };
      post({ boot: traceOf(trace, 'presented', bootPresentedMs) });
    },
    record({ startMs, durationMs, detail }) {
      if (!open) return;
      if (open.measures.length >= MOST_MEASURES) {
        open.dropped++;
        return;
      }
      open.measures.push({
        startMs: roundMs(startMs),
        durationMs: Math.max(0, roundMs(durationMs)),
        detail,
      });
    },
    commit(tree, priority) {
      const trace = open;
      if (trace) timed(() => commit(trace, tree, priority));
    },
    postCommit() {
      if (open) open.awaitsEffects = false;
      const trace = waiting;
      waiting = null;
      if (trace) complete(trace);
    },
    effect(timing) {
      const trace = timing.phase === 'passive' ? (waiting ?? open) : open;
      if (trace) timed(() => effect(trace, timing));
    },
    connect(next) {
      send = next;
      flush();
    },
    dispose() {
      isOver = true;
      quietTimer.dispose();
      capTimer.dispose();
      open = null;
      waiting = null;
    },
  };
  return book;
}

/** The more a root says about what the user did, the better it stands for the trace. */
const rankOf = ({ kind }: TraceRoot) => ['boot', 'interaction', 'selection', 'navigation'].indexOf(kind);

function hasSameTarget(one: TraceRoot, other: TraceRoot): boolean {
  if (one.kind === 'navigation' && other.kind === 'navigation')
    return one.entrypointId === other.entrypointId && one.surface === other.surface;
  if (one.kind === 'interaction' && other.kind === 'interaction')
    return one.route === other.route && one.target === other.target;
  return one.kind === other.kind;
}

/** A key in a text field causes both events. */
const typingOf = (event: string): string => (event === 'input' ? 'keydown' : event);

/** So a text that is typed, or a list that is scrolled, is one trace. */
const isSameRoot = (one: TraceRoot, other: TraceRoot): boolean =>
  hasSameTarget(one, other) &&
  (one.kind !== 'navigation' || other.kind !== 'navigation' || one.action === other.action) &&
  (one.kind !== 'interaction' ||
    other.kind !== 'interaction' ||
    typingOf(one.event) === typingOf(other.event)) &&
  one.kind !== 'selection';

function presentedMsOf({ root, measures }: OpenTrace): number | undefined {
  if (root.kind !== 'navigation') return undefined;
  const presented = measures.findLast(
    ({ detail }) => detail.kind === 'presented' && detail.entrypointId === root.entrypointId,
  );
  return presented && roundMs(presented.startMs + presented.durationMs);
}
