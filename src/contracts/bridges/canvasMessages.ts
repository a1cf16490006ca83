import {
  canvasFrameMessage,
  DESIGN_RECTS_MESSAGE,
  type DesignSelection,
  HOST_SHORTCUT_MESSAGE,
  MOST_ANNOTATIONS,
  MOST_PICKED_CHARACTERS,
  MOST_STACK_ENTRIES,
} from '../../foundation/frames/canvasFrame.ts';
import { VISUALIZATION_RUNTIMES } from '../../foundation/frames/visualizationFrame.ts';
import { isNumberIn } from '../../foundation/validate/bounded.ts';
import type { JsonValue } from '../../foundation/validate/json.ts';
import {
  choice,
  number,
  text,
  textMatching,
  textUpTo,
  wholeNumber,
} from '../../foundation/validate/namedValidators.ts';
import { payloadMapped, payloadMatching, payloadRead } from '../../foundation/validate/payload.ts';
import { isPlainRecord, isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  type Checked,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
  type RpcFields,
  type RpcValidator,
} from '../../foundation/validate/rpcValidator.ts';
import { pressFields } from './frameShortcuts.ts';

// What canvases say, which are written by Bots and by strangers. A message with one odd field is dropped.

const BIDI_CONTROLS = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/gu;
const MOST_JSON_DEPTH = 32;
const MOST_ARGUMENTS = 65_536;
const MOST_RESULT = 16_384;
const MOST_PX = 1_000_000;

/** Whether the value's JSON takes no more than about `budget` characters, and isn't nested too deeply. */
export function isWithinJsonBudget(value: unknown, budget: number): value is JsonValue {
  let cost = 0;
  const stack: [value: unknown, depth: number][] = [[value, 1]];
  while (stack.length > 0) {
    const [one, depth] = stack.pop()!;
    if (typeof one === 'number' && !Number.isFinite(one)) return false;
    if (typeof one === 'string') cost += one.length + 2;
    else if (one === null || typeof one === 'number' || typeof one === 'boolean') cost += String(one).length;
    else if (depth > MOST_JSON_DEPTH) return false;
    else if (Array.isArray(one)) {
      cost += Math.max(one.length + 1, 2);
      if (cost > budget) return false;
      for (let index = 0; index < one.length; index++) stack.push([one[index] ?? null, depth + 1]);
    } else if (isPlainRecord(one)) {
      const keys = Object.keys(one);
      cost += Math.max(keys.length + 1, 2);
      for (const key of keys) {
        cost += key.length + 3;
        stack.push([one[key], depth + 1]);
      }
    } else return false;
    if (cost > budget) return false;
  }
  return true;
}

const read = <T>(validator: RpcValidator<T>, value: unknown): T | null => {
  const checked = validator.check(value, []);
  return checked.ok ? checked.value : null;
};
/** Reads a message with these fields, and null from any other. */
const fieldsOf = <const Fields extends RpcFields>(fields: Fields) => {
  const validator = rpcObject(fields);
  return (message: unknown) => read(validator, message);
};

/** Text from a frame mustn't reverse the text beside it. */
const withoutMarks = (value: string) => value.replaceAll(BIDI_CONTROLS, '');
const cleanText = (most: number, least = 0) =>
  payloadRead(`text of up to ${most} characters`, (value) => {
    const plain = typeof value === 'string' ? withoutMarks(value).trim() : null;
    return plain !== null && plain.length >= least && plain.length <= most ? plain : null;
  });
const listUpTo = <T>(most: number, item: RpcValidator<T>) =>
  payloadRead(`up to ${most} of ${item.expects}`, (value) =>
    Array.isArray(value) && value.length <= most ? read(rpcArray(item), value) : null,
  );

const name = textMatching('name', (value) => /^[\w.:-]{1,128}$/.test(value));
const sourceIds = payloadRead('different names', (value) => {
  const ids = read(listUpTo(8, name), value);
  return ids && ids.length > 0 && new Set(ids).size === ids.length ? ids : null;
});

const parseCanvasRunRoutineMessage = fieldsOf({
  automationId: name,
  context: cleanText(2000, 1),
  sources: rpcOptional(sourceIds),
});

const isJsonRecord = (value: unknown, budget: number): value is Record<string, JsonValue> =>
  isPlainRecord(value) && isWithinJsonBudget(value, budget);
const parseCanvasConnectorToolMessage = fieldsOf({
  connector: name,
  tool: name,
  arguments: payloadRead('JSON object', (value) => {
    const given = value ?? {};
    return isJsonRecord(given, MOST_ARGUMENTS) ? given : null;
  }),
  /** What the call is for, in the canvas's words. */
  instruction: payloadRead('text', (value) => read(cleanText(280), value ?? '')),
  /** Where the canvas stores that the call was made. */
  result: rpcOptional(
    rpcObject({
      slot: name,
      value: payloadMatching('JSON', (value): value is JsonValue => isWithinJsonBudget(value, MOST_RESULT)),
    }),
  ),
});
export type ConnectorCall = NonNullable<ReturnType<typeof parseCanvasConnectorToolMessage>>;

const between = (least: number, most: number) =>
  payloadMatching('place in the frame', (value) => isNumberIn(value, least, most));
const place = between(-MOST_PX, MOST_PX);
const size = between(0, MOST_PX);
const point = rpcObject({ x: place, y: place });
const rect = rpcObject({ x: place, y: place, width: size, height: size });
const index = wholeNumber('index', 0);

const designRect = rpcObject({
  /** The comment's id. */
  id: textUpTo('comment', 64),
  /** Null once what was picked is gone. */
  rect: rpcNullable(rect),
  point: rpcOptional(point),
});
export type DesignRect = Checked<typeof designRect>;
const parseCanvasDesignRects = fieldsOf({ rects: listUpTo(MOST_ANNOTATIONS, designRect) });

const label = payloadMapped(textUpTo('label', 200), (value) => withoutMarks(value).trim());
const labels = rpcArray(rpcObject({ label }));
const readSelection = fieldsOf({
  stack: payloadRead('stack', (value) => {
    const stack = Array.isArray(value) ? read(labels, value.slice(0, MOST_STACK_ENTRIES)) : null;
    return stack && stack.length > 0 ? stack : null;
  }),
  tag: textMatching('tag', (value) => /^[a-z][\w:.-]{0,31}$/i.test(value)),
  text: payloadMapped(text, (value) => withoutMarks(value).slice(0, MOST_PICKED_CHARACTERS)),
  rect,
  kind: rpcOptional(choice('element', 'text')),
  point: rpcOptional(point),
  textOffset: rpcOptional(index),
  path: rpcOptional(listUpTo(256, index)),
});
export function parseCanvasDesignSelection(value: unknown): DesignSelection | undefined {
  const selection = readSelection(value);
  // A text is found by its offset, not by a path.
  return selection && !(selection.kind === 'text' && selection.path) ? selection : undefined;
}

const parseCanvasHostShortcut = fieldsOf({
  ...pressFields,
  touchKey: text,
});

const parseCanvasRuntimesRequest = fieldsOf({
  runtimes: payloadMapped(rpcArray(choice(...VISUALIZATION_RUNTIMES)), (names) =>
    VISUALIZATION_RUNTIMES.filter((one) => names.includes(one)),
  ),
  /** With pins, the canvas takes no other builds of these libraries. */
  pins: rpcOptional(
    rpcArray(
      rpcObject({ name: text, sha256: textMatching('digest', (value) => /^[\da-f]{64}$/.test(value)) }),
    ),
  ),
});

function message<const Kind extends string, Fields extends object>(
  kind: Kind,
  readFields: (message: unknown) => Fields | null,
  type = canvasFrameMessage(kind),
) {
  return {
    type,
    read(data: unknown) {
      const fields = readFields(data);
      return fields && { ...fields, kind };
    },
  };
}
const nothing = fieldsOf({});

const messages = [
  message('mounted', nothing),
  message('failed', fieldsOf({ reason: choice('deleted', 'unavailable', 'broken') })),
  message('webgl-refused', nothing),
  message('webgl-missing', nothing),
  /** Our script begins in a new document, and tells of each touch of the user's. */
  message('document', nothing),
  message('touch', fieldsOf({ key: text, activatedAtMs: number })),
  /** The user has begun to use the page. */
  message('engaged', nothing),
  /** The user has written something into it. */
  message('typed', nothing),
  message('scrolled', fieldsOf({ topPx: number })),
  message('escape', nothing),
  message('host-shortcut', parseCanvasHostShortcut, HOST_SHORTCUT_MESSAGE),
  message('open-link', fieldsOf({ url: textUpTo('address', 8192) })),
  message('find-request', nothing),
  message('find-results', fieldsOf({ query: text, total: index, current: index })),
  message('runtimes-request', parseCanvasRuntimesRequest),
  message(
    'asset-request',
    fieldsOf({ name: textMatching('file name', ({ length }) => length > 0 && length <= 255) }),
  ),
  message('refresh-sources', fieldsOf({ sources: sourceIds })),
  message('design-selection', fieldsOf({ selection: payloadRead('selection', parseCanvasDesignSelection) })),
  message('design-rects', parseCanvasDesignRects, DESIGN_RECTS_MESSAGE),
  message('run-routine', parseCanvasRunRoutineMessage),
  message('run-connector-tool', parseCanvasConnectorToolMessage),
];

export type CanvasFrameMessage = NonNullable<ReturnType<(typeof messages)[number]['read']>>;

/** Null for anything else. The caller has made sure that it came from the canvas's own frame. */
export function readCanvasFrameMessage(data: unknown): CanvasFrameMessage | null {
  if (!isUnknownRecord(data)) return null;
  return messages.find(({ type }) => type === data.type)?.read(data) ?? null;
}
