import { errorClassName } from '../../foundation/errors/errorText.ts';
import { TELEMETRY_VOCABULARY } from '../../foundation/log/telemetryValues.ts';
import { isKeyOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  type Keep,
  keepFlag,
  keepList,
  keepMember,
  keepNumber,
  keepRecord,
  keepText,
  keepWhole,
} from './allowlist.ts';

/** `fatal-metadata`: the user lets nothing be kept, so only the fact of a fatal failure leaves. */
export type ScrubMode = 'scrubbed' | 'fatal-metadata';

/** A part of an envelope: what it is, and what it holds. */
export type EnvelopeItem = readonly [header: Readonly<Record<string, unknown>>, payload: unknown];

const MOST_VALUES = 10;
const MOST_FRAMES = 100;
const REMOVED = '(removed)';
/** The file name for code that isn't the app's. Not even its functions are named. */
const OUTSIDE = '(outside)';

const LEVELS = ['fatal', 'error', 'warning', 'log', 'info', 'debug'];
const SESSION_STATUSES = ['ok', 'exited', 'crashed', 'abnormal'];

const short = keepText(64);
const token: Keep = (value) => (TELEMETRY_VOCABULARY.id(value) ? value : undefined);
const errorType: Keep = (value) => errorClassName(typeof value === 'string' ? value : '');

/** Paths lead through the user's folders, and addresses hold what pages were opened with. */
const fileName: Keep = (value) => {
  if (typeof value !== 'string') return undefined;
  if (value.startsWith('node:') && token(value)) return value;
  const name = /(?:^|[/\\])([\w.@-]{1,128}\.[cm]?[jt]sx?)(?:[?#]|$)/.exec(value)?.[1];
  return name ?? OUTSIDE;
};
const codeName: Keep = (value) =>
  typeof value === 'string' && /^[\w$.#<>[\] -]{1,128}$/.test(value) ? value : undefined;
const frameFields = keepRecord({
  filename: fileName,
  function: codeName,
  module: codeName,
  platform: short,
  instruction_addr: short,
  addr_mode: short,
  debug_id: short,
  lineno: keepNumber,
  colno: keepNumber,
  in_app: keepFlag,
});
const frame: Keep = (value) => {
  const kept = frameFields(value);
  if (!isUnknownRecord(kept) || (kept.filename !== undefined && kept.filename !== OUTSIDE)) return kept;
  const { function: _function, module: _module, ...rest } = kept;
  return rest;
};
const stacktrace = keepRecord({ frames: keepList(MOST_FRAMES, frame) });

const TAG_NAME = /^[a-z][\w.-]{0,63}$/;
const tags: Keep = (value) => {
  const kept = Object.entries(isUnknownRecord(value) ? value : {}).flatMap(([name, tag]) => {
    if (!TAG_NAME.test(name)) return [];
    if (typeof tag === 'string') return [[name, token(tag) ?? REMOVED]];
    return tag === null || typeof tag === 'boolean' || Number.isFinite(tag) ? [[name, tag]] : [];
  });
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
};
const FATAL_TAGS = ['app_flavor', 'process', 'origin', 'leg'];
const fatalTags: Keep = (value) => {
  const kept = tags(value);
  return keepRecord(Object.fromEntries(FATAL_TAGS.map((name) => [name, token])))(kept);
};

const named = keepRecord({ name: short, version: short });
const app = keepRecord({ app_version: short, app_arch: short });
const os = keepRecord({ name: short, version: short });
const device = keepRecord({
  ...Object.fromEntries(['family', 'arch', 'screen_resolution', 'orientation'].map((name) => [name, short])),
  ...Object.fromEntries(
    [
      'screen_height_pixels',
      'screen_width_pixels',
      'screen_density',
      'screen_dpi',
      'memory_size',
      'free_memory',
      'usable_memory',
      'storage_size',
      'free_storage',
      'processor_count',
      'processor_frequency',
    ].map((name) => [name, keepNumber]),
  ),
  ...Object.fromEntries(['online', 'charging', 'low_memory', 'simulator'].map((name) => [name, keepFlag])),
});

const origin = {
  event_id: short,
  platform: short,
  timestamp: keepNumber,
  start_timestamp: keepNumber,
  release: keepText(128),
  dist: short,
  environment: short,
};
const event = keepRecord({
  ...origin,
  level: keepMember(LEVELS),
  sdk: keepRecord({
    name: short,
    version: short,
    integrations: keepList(64, short),
    packages: keepList(64, keepWhole(named, 'name', 'version')),
  }),
  exception: keepRecord({
    values: keepList(
      MOST_VALUES,
      keepRecord({
        type: errorType,
        value: (value) => (typeof value === 'string' ? REMOVED : undefined),
        thread_id: keepNumber,
        stacktrace,
        mechanism: keepRecord({ type: token, handled: keepFlag }),
      }),
    ),
  }),
  contexts: keepRecord({
    app,
    os,
    device,
    culture: keepRecord({ locale: short }),
    runtime: named,
    browser: named,
    chrome: named,
    node: named,
    react: keepRecord({ version: short }),
  }),
  tags,
  // Neither the name nor the address.
  user: keepRecord({ id: token }),
  threads: keepRecord({
    values: keepList(
      MOST_VALUES,
      keepRecord({ id: keepNumber, main: keepFlag, crashed: keepFlag, current: keepFlag, stacktrace }),
    ),
  }),
});
const fatalEvent = keepRecord({
  ...origin,
  level: keepMember(['fatal']),
  exception: keepRecord({ values: keepList(MOST_VALUES, keepRecord({ type: errorType })) }),
  contexts: keepRecord({ app, os }),
  tags: fatalTags,
});

const attributes = keepRecord({ release: keepText(128), environment: short });
const session = keepRecord({
  init: keepFlag,
  sid: short,
  timestamp: short,
  started: short,
  duration: keepNumber,
  errors: keepNumber,
  status: keepMember(SESSION_STATUSES),
  attrs: attributes,
});
const sessions = keepWhole(
  keepRecord({
    attrs: attributes,
    aggregates: keepList(
      100,
      keepRecord({ started: short, exited: keepNumber, errored: keepNumber, crashed: keepNumber }),
    ),
  }),
  'aggregates',
);
const clientReport = keepWhole(
  keepRecord({
    timestamp: keepNumber,
    discarded_events: keepList(
      100,
      keepWhole(
        keepRecord({ reason: short, category: short, quantity: keepNumber }),
        'reason',
        'category',
        'quantity',
      ),
    ),
  }),
  'timestamp',
  'discarded_events',
);

const KEPT_ITEMS = { event, session, sessions, client_report: clientReport };

/** Only the host attaches files. This is how it names those that it has cleaned of personal data. */
const CLEANED_TEXT = /^[\w.-]{1,64}\.sanitized\.log$/;

/** Rebuilds an item from the parts that may leave. Null when none may. */
export function scrubCrashEnvelope([header, payload]: EnvelopeItem, mode: ScrubMode): EnvelopeItem | null {
  const { type, filename } = header;
  if (mode === 'fatal-metadata') {
    const isFatal = type === 'event' && isUnknownRecord(payload) && payload.level === 'fatal';
    return isFatal ? [{ type }, fatalEvent(payload)] : null;
  }
  if (type === 'attachment') {
    const isClean = typeof filename === 'string' && CLEANED_TEXT.test(filename);
    return isClean ? [{ type, filename, length: header.length, content_type: 'text/plain' }, payload] : null;
  }
  const kept = isKeyOf(KEPT_ITEMS, type) ? KEPT_ITEMS[type](payload) : undefined;
  return kept === undefined ? null : [{ type }, kept];
}
