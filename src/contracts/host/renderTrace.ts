import {
  choice,
  flag,
  nonEmptyText,
  number,
  textMatching,
  wholeNumber,
} from '../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../foundation/validate/payload.ts';
import {
  type Checked,
  rpcArray,
  rpcLiteral,
  rpcNullable,
  rpcObject,
  rpcOptional,
} from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

// What a page tells of its own work: what it rendered between a user's action and the next quiet moment. All of it
// is ours: numbers, ids of views and words of these lists, never what a view shows.

export const INTERACTION_EVENTS = ['click', 'keydown', 'pointerdown', 'wheel', 'input'] as const;
export const TARGET_ROLES = [
  ...[
    'button',
    'link',
    'menuitem',
    'menuitemcheckbox',
    'menuitemradio',
    'option',
    'tab',
    'checkbox',
    'radio',
  ],
  ...['switch', 'slider', 'textbox', 'searchbox', 'combobox', 'listbox', 'treeitem', 'gridcell', 'row'],
  ...['dialog', 'alertdialog', 'log', 'region', 'status'],
] as const;

/** All times are milliseconds on the page's monotonic clock. */
const ms = number;
const duration = payloadMatching(
  'duration',
  (value): value is number => typeof value === 'number' && value >= 0 && value < 2 ** 32,
);
const counter = wholeNumber('counter', 0, 2 ** 32 - 1);
const entrypointId = textMatching('entrypoint id', (value) =>
  /^(?=.{1,128}$)[a-z0-9-]+(?:\/[a-z0-9-]+)*$/.test(value),
);
const surface = textMatching('surface', (value) => /^[a-z][a-z0-9-]{0,31}$/.test(value));
const viewPart = choice('view', 'layout');
const cause = choice('open', 'restore', 'prepare', 'intent');
const interactionEvent = choice(...INTERACTION_EVENTS);

const root = rpcVariants('kind', {
  boot: { startMs: ms },
  navigation: {
    action: choice('open', 'close'),
    surface,
    entrypointId,
    startMs: ms,
    /** How many of the user's actions fell into it. */
    absorbedInputs: rpcOptional(counter),
  },
  interaction: {
    event: interactionEvent,
    /** The view in which it happened. */
    route: entrypointId,
    target: rpcNullable(choice(...TARGET_ROLES)),
    startMs: ms,
  },
  selection: { startMs: ms },
});
export type TraceRoot = Checked<typeof root>;

const span = rpcObject({
  id: counter,
  parent: rpcNullable(counter),
  startMs: ms,
  durationMs: duration,
  /** Without its children, but with those that were too short for spans of their own. */
  selfMs: duration,
  detail: rpcVariants('kind', {
    commit: { priority: choice('immediate', 'user-blocking', 'normal', 'idle'), isCapped: flag },
    render: { component: counter, phase: choice('mount', 'update') },
    effect: { component: counter, phase: choice('layout', 'passive') },
  }),
});
export type TraceSpan = Checked<typeof span>;

const measure = rpcObject({
  startMs: ms,
  durationMs: duration,
  detail: rpcVariants('kind', {
    settle: { entrypointId, chunk: viewPart, cached: flag },
    fallback: { entrypointId, boundary: viewPart, revealed: flag, held: flag },
    presented: { entrypointId, surface, commitClass: choice('default', 'transition') },
    event: { event: interactionEvent, inputDelayMs: duration, processingMs: duration },
    'long-animation-frame': {
      blockingMs: duration,
      renderMs: duration,
      styleAndLayoutMs: duration,
      scripts: counter,
    },
    preload: { entrypointId, cause, outcome: choice('returned', 'resolved', 'rejected', 'threw') },
    loader: { entrypointId, cause, outcome: choice('value', 'redirect', 'rejected', 'aborted') },
    'entrypoint-error': {
      entrypointId,
      surface,
      phase: choice('chunk_load', 'preload', 'render', 'availability'),
      source: rpcNullable(textMatching('source', (value) => /^[a-z_-]{1,32}$/.test(value))),
    },
    availability: {
      cause: choice('open', 'prepare', 'facts', 'history'),
      paths: counter,
      policies: counter,
    },
    // These two are for inspecting the page itself. They never leave the computer.
    publish: {},
    rpc: { edge: nonEmptyText, method: nonEmptyText, ok: flag, failureCode: rpcNullable(nonEmptyText) },
  }),
});
export type TraceMeasure = Checked<typeof measure>;

export const RENDER_TRACE_VERSION = 2;

export const renderTrace = rpcObject({
  version: rpcLiteral(RENDER_TRACE_VERSION),
  id: textMatching('trace id', (value) => /^[a-z0-9]{1,32}-[0-9]{1,10}$/.test(value)),
  root,
  endMs: ms,
  /** Turns the trace's times into epoch times. Taken in the page, since the trace may wait on its way. */
  epochOffsetMs: ms,
  closedBy: choice('presented', 'quiet', 'cap', 'superseded'),
  spans: rpcArray(span),
  folded: counter,
  dropped: counter,
  measures: rpcArray(measure),
  /** The ticket of the navigation that is its root. */
  ticket: rpcOptional(counter),
  presentedMs: rpcOptional(ms),
  dismissedMs: rpcOptional(ms),
  lastCommitMs: duration,
  commitCount: counter,
  renderSelfMs: duration,
  sampleRate: payloadMatching(
    'sampling rate',
    (value): value is number => typeof value === 'number' && value > 0 && value <= 1,
  ),
});
export type RenderTrace = Checked<typeof renderTrace>;

/** What the page sends, as text. The start of a page has a key of its own. */
export type RenderTraceMessage = RenderTrace | { boot: RenderTrace };

/** Names of the traced components by their ids, beside the pages of a build. */
export const COMPONENT_NAMES_FILE = 'components.json';
export const componentNames = rpcArray(nonEmptyText);
