import {
  canvasFrameMessage,
  DESIGN_RECTS_MESSAGE,
  type DesignSelection,
  type FramePoint,
  type FrameRect,
  HOST_SHORTCUT_MESSAGE,
  MOST_ANNOTATIONS,
  MOST_PICKED_CHARACTERS,
  MOST_STACK_ENTRIES,
} from '../../../foundation/frames/canvasFrame.ts';
import {
  VISUALIZATION_RUNTIMES,
  type VisualizationRuntime,
} from '../../../foundation/frames/visualizationFrame.ts';
import type { JsonValue } from '../../../foundation/validate/json.ts';
import type { KeyPress } from '../../../foundation/shortcutKey.ts';
import { isOneOf, isPlainRecord, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { FrameTouch } from '../../platform/content-frame/frameTouches.ts';

// What canvases say, which are written by Bots and by strangers. A message with one odd field is dropped.

const BIDI_CONTROLS = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/gu;
const MOST_JSON_DEPTH = 32;
const MOST_ARGUMENTS = 65_536;
const MOST_RESULT = 16_384;

type Json = Record<string, JsonValue>;
type Fields = Record<string, unknown>;

export interface RoutineRun {
  automationId: string;
  context: string;
  sources?: string[];
}

export interface ConnectorCall {
  connector: string;
  tool: string;
  arguments: Json;
  /** What the call is for, in the canvas's words. */
  instruction: string;
  /** Where the canvas keeps that it was done. */
  result?: { slot: string; value: JsonValue };
}

export interface DesignRect {
  id: string;
  /** Null once what was picked is gone. */
  rect: FrameRect | null;
  point?: FramePoint;
}

export type CanvasFrameMessage =
  | { kind: 'mounted' | 'escape' | 'webgl-refused' | 'webgl-missing' | 'find-request' }
  | { kind: 'failed'; reason: 'deleted' | 'unavailable' | 'broken' }
  | { kind: 'open-link'; url: string }
  | { kind: 'find-results'; query: string; total: number; current: number }
  | { kind: 'runtimes-request'; runtimes: VisualizationRuntime[] }
  | { kind: 'asset-request'; name: string }
  | { kind: 'refresh-sources'; sources: string[] }
  | { kind: 'design-selection'; selection: DesignSelection }
  | { kind: 'design-rects'; rects: DesignRect[] }
  | { kind: 'host-shortcut'; shortcut: KeyPress; touchKey: string }
  /** Our script begins in a new document, and tells of each touch of the user's. */
  | { kind: 'document' }
  | { kind: 'touch'; touch: FrameTouch }
  /** The user has begun to use the page. */
  | { kind: 'engaged' }
  | { kind: 'run-routine'; run: RoutineRun }
  | { kind: 'run-connector-tool'; call: ConnectorCall };

/** Whether the value's JSON takes no more than about so many characters, and isn't nested too deeply. */
export function isWithinJsonBudget(value: unknown, budget: number): boolean {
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

/** A text from a frame mustn't turn around what stands beside it. */
const cleaned = (text: unknown, most: number): string | null => {
  if (typeof text !== 'string') return null;
  const plain = text.replaceAll(BIDI_CONTROLS, '').trim();
  return plain.length <= most ? plain : null;
};

const isName = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w.:-]{1,128}$/.test(value);

function sourcesIn(value: unknown): string[] | null {
  if (!Array.isArray(value) || value.length === 0 || value.length > 8) return null;
  return value.every(isName) && new Set(value).size === value.length ? [...value] : null;
}

function parseCanvasRunRoutineMessage({ automationId, context, sources }: Fields): RoutineRun | null {
  const text = cleaned(context, 2000);
  const ids = sources === undefined ? undefined : sourcesIn(sources);
  if (!isName(automationId) || !text || ids === null) return null;
  return { automationId, context: text, ...(ids && { sources: ids }) };
}

const isResult = (value: unknown): value is ConnectorCall['result'] =>
  value === undefined ||
  (isPlainRecord(value) &&
    isName(value.slot) &&
    value.value !== undefined &&
    isWithinJsonBudget(value.value, MOST_RESULT));

function parseCanvasConnectorToolMessage(message: Fields): ConnectorCall | null {
  const { connector, tool, result } = message;
  const args = message.arguments ?? {};
  const instruction = cleaned(message.instruction ?? '', 280);
  if (!isName(connector) || !isName(tool) || instruction === null || !isResult(result)) return null;
  if (!isPlainRecord(args) || !isWithinJsonBudget(args, MOST_ARGUMENTS)) return null;
  return { connector, tool, arguments: args as Json, instruction, ...(result && { result }) };
}

const MOST_PX = 1_000_000;
const isPlace = (value: unknown): value is number => typeof value === 'number' && Math.abs(value) <= MOST_PX;
const isPoint = (value: unknown): value is FramePoint =>
  isUnknownRecord(value) && isPlace(value.x) && isPlace(value.y);
const isRect = (value: unknown): value is FrameRect =>
  isPoint(value) &&
  [(value as FrameRect).width, (value as FrameRect).height].every((size) => isPlace(size) && size >= 0);
const isIndex = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;
const isPath = (value: unknown): value is number[] =>
  Array.isArray(value) && value.length <= 256 && value.every(isIndex);
const orAbsent = (value: unknown, is: (value: unknown) => boolean) => value === undefined || is(value);

const rectOf = ({ x, y, width, height }: FrameRect): FrameRect => ({ x, y, width, height });
const pointOf = ({ x, y }: FramePoint): FramePoint => ({ x, y });

function parseCanvasDesignRects({ rects }: Fields): DesignRect[] | undefined {
  if (!Array.isArray(rects) || rects.length > MOST_ANNOTATIONS) return undefined;
  const isEntry = (value: unknown): value is DesignRect =>
    isUnknownRecord(value) &&
    typeof value.id === 'string' &&
    /^note-\d{1,15}$/.test(value.id) &&
    (value.rect === null || isRect(value.rect)) &&
    orAbsent(value.point, isPoint);
  if (!rects.every(isEntry)) return undefined;
  return rects.map(({ id, rect, point }) => ({
    id,
    rect: rect && rectOf(rect),
    ...(rect && point && { point: pointOf(point) }),
  }));
}

function parseCanvasDesignSelection(value: unknown): DesignSelection | undefined {
  if (!isUnknownRecord(value) || !Array.isArray(value.stack)) return undefined;
  const { tag, text, rect, kind, point, textOffset, path } = value;
  const stack = value.stack.slice(0, MOST_STACK_ENTRIES);
  const isEntry = (entry: unknown): entry is { label: string } =>
    isUnknownRecord(entry) && typeof entry.label === 'string' && entry.label.length <= 200;
  if (stack.length === 0 || !stack.every(isEntry)) return undefined;
  if (typeof tag !== 'string' || !/^[a-z][\w:.-]{0,31}$/i.test(tag) || typeof text !== 'string')
    return undefined;
  if (!isRect(rect) || !orAbsent(point, isPoint) || !orAbsent(textOffset, isIndex)) return undefined;
  if (!orAbsent(path, isPath) || (path !== undefined && kind === 'text')) return undefined;
  if (kind !== undefined && !isOneOf(['element', 'text'] as const, kind)) return undefined;
  return {
    stack: stack.map(({ label }) => ({ label: cleaned(label, 200) ?? '' })),
    tag,
    text: text.replaceAll(BIDI_CONTROLS, '').slice(0, MOST_PICKED_CHARACTERS),
    rect: rectOf(rect),
    ...(kind && { kind }),
    ...(point !== undefined && { point: pointOf(point as FramePoint) }),
    ...(textOffset !== undefined && { textOffset: textOffset as number }),
    ...(path !== undefined && { path: path as number[] }),
  };
}

function parseCanvasHostShortcut(message: Fields): KeyPress | null {
  const { key, code, metaKey, ctrlKey, altKey, shiftKey } = message;
  if (typeof key !== 'string' || typeof code !== 'string') return null;
  const flags = { metaKey, ctrlKey, altKey, shiftKey };
  return Object.values(flags).every((flag) => typeof flag === 'boolean')
    ? { key, code, ...(flags as Omit<KeyPress, 'key' | 'code'>) }
    : null;
}

/** One that asks for an exact build of a library is refused: no canvas of ours does. */
function parseCanvasRuntimesRequest({ runtimes, pins }: Fields): VisualizationRuntime[] | null {
  if (pins !== undefined || !Array.isArray(runtimes)) return null;
  return runtimes.every((name) => isOneOf(VISUALIZATION_RUNTIMES, name))
    ? VISUALIZATION_RUNTIMES.filter((name) => runtimes.includes(name))
    : null;
}

const NOTICES = [
  'mounted',
  'escape',
  'webgl-refused',
  'webgl-missing',
  'find-request',
  'document',
  'engaged',
] as const;

const isCount = (value: unknown): value is number => isIndex(value);

const readers: Readonly<Record<string, (message: Fields) => CanvasFrameMessage | null | undefined | false>> =
  {
    ...Object.fromEntries(NOTICES.map((kind) => [canvasFrameMessage(kind), () => ({ kind })])),
    [canvasFrameMessage('failed')]: ({ reason }) =>
      isOneOf(['deleted', 'unavailable', 'broken'] as const, reason) && { kind: 'failed', reason },
    [canvasFrameMessage('open-link')]: ({ url }) =>
      typeof url === 'string' && url.length <= 8192 && { kind: 'open-link', url },
    [canvasFrameMessage('find-results')]: ({ query, total, current }) =>
      typeof query === 'string' &&
      isCount(total) &&
      isCount(current) && { kind: 'find-results', query, total, current },
    [canvasFrameMessage('runtimes-request')]: (message) => {
      const runtimes = parseCanvasRuntimesRequest(message);
      return runtimes && { kind: 'runtimes-request', runtimes };
    },
    [canvasFrameMessage('asset-request')]: ({ name }) =>
      typeof name === 'string' && name !== '' && name.length <= 255 && { kind: 'asset-request', name },
    [canvasFrameMessage('refresh-sources')]: (message) => {
      const sources = sourcesIn(message.sources);
      return sources && { kind: 'refresh-sources', sources };
    },
    [canvasFrameMessage('design-selection')]: (message) => {
      const selection = parseCanvasDesignSelection(message.selection);
      return selection && { kind: 'design-selection', selection };
    },
    [DESIGN_RECTS_MESSAGE]: (message) => {
      const rects = parseCanvasDesignRects(message);
      return rects && { kind: 'design-rects', rects };
    },
    [HOST_SHORTCUT_MESSAGE]: (message) => {
      const shortcut = parseCanvasHostShortcut(message);
      const { touchKey } = message;
      return shortcut && typeof touchKey === 'string' && { kind: 'host-shortcut', shortcut, touchKey };
    },
    [canvasFrameMessage('touch')]: ({ key, activatedAtMs }) =>
      typeof key === 'string' &&
      Number.isFinite(activatedAtMs) && {
        kind: 'touch',
        touch: { key, activatedAtMs: activatedAtMs as number },
      },
    [canvasFrameMessage('run-routine')]: (message) => {
      const run = parseCanvasRunRoutineMessage(message);
      return run && { kind: 'run-routine', run };
    },
    [canvasFrameMessage('run-connector-tool')]: (message) => {
      const call = parseCanvasConnectorToolMessage(message);
      return call && { kind: 'run-connector-tool', call };
    },
  };

/** Null for anything else. The caller has made sure that it came from the canvas's own frame. */
export function readCanvasFrameMessage(data: unknown): CanvasFrameMessage | null {
  if (!isUnknownRecord(data) || typeof data.type !== 'string' || !Object.hasOwn(readers, data.type))
    return null;
  return readers[data.type]!(data) || null;
}
