import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

export interface RichTextAttrs {
  level?: number;
  start?: number;
  id?: string;
  label?: string;
  iconId?: string;
  iconUrl?: string;
  prNumber?: number;
  title?: string;
  url?: string;
  status?: string;
  selectionQuote?: boolean;
  canvasId?: string;
  sourceFile?: string;
  selection?: string;
  note?: string;
  storeId?: string;
  quote?: string;
}

export interface RichTextMark {
  type: string;
  attrs?: { href: string };
}

export interface RichTextNode {
  type: string;
  text?: string;
  marks?: RichTextMark[];
  attrs?: RichTextAttrs;
  content?: RichTextNode[];
}

/** A message as its editor knew it: blocks, marks and references. It is stored as JSON text. */
export type RichTextDoc = RichTextNode;

/** No editor writes a deeper document, and everything that walks one recurses. */
const MOST_LEVELS = 100;

const isText = (value: unknown) => typeof value === 'string';

const attributeChecks = {
  level: Number.isFinite,
  start: Number.isFinite,
  id: isText,
  label: isText,
  iconId: isText,
  iconUrl: isText,
  prNumber: (value) => Number.isSafeInteger(value) && Number(value) > 0,
  title: isText,
  url: isText,
  status: isText,
  selectionQuote: (value) => typeof value === 'boolean',
  canvasId: isText,
  sourceFile: isText,
  selection: isText,
  note: isText,
  storeId: isText,
  quote: isText,
} satisfies Record<keyof RichTextAttrs, (value: unknown) => boolean>;

/** Null counts as absent: it is what the editor writes for an attribute that isn't set. */
export function validateRichTextAttrs(value: unknown): RichTextAttrs | null {
  if (!isUnknownRecord(value)) return null;
  const present = Object.entries(attributeChecks).filter(([name]) => value[name] != null);
  if (!present.every(([name, check]) => check(value[name]))) return null;
  return Object.fromEntries(present.map(([name]) => [name, value[name]]));
}

function validateRichTextMark(value: unknown): RichTextMark | null {
  if (!isUnknownRecord(value) || typeof value.type !== 'string') return null;
  const { type, attrs } = value;
  if (attrs === undefined) return { type };
  if (!isUnknownRecord(attrs)) return null;
  if (attrs.href == null) return { type };
  return typeof attrs.href === 'string' ? { type, attrs: { href: attrs.href } } : null;
}

function validateAll<Item>(list: unknown, validate: (value: unknown) => Item | null): Item[] | null {
  if (!Array.isArray(list)) return null;
  const items = list.map(validate);
  return items.every((item) => item !== null) ? items : null;
}

function validateNode(value: unknown, level: number): RichTextNode | null {
  if (level > MOST_LEVELS || !isUnknownRecord(value) || typeof value.type !== 'string') return null;
  const { type, text } = value;
  if (text !== undefined && typeof text !== 'string') return null;
  const marks = value.marks === undefined ? undefined : validateAll(value.marks, validateRichTextMark);
  const attrs = value.attrs === undefined ? undefined : validateRichTextAttrs(value.attrs);
  const content =
    value.content === undefined
      ? undefined
      : validateAll(value.content, (child) => validateNode(child, level + 1));
  if (marks === null || attrs === null || content === null) return null;
  return {
    type,
    ...(text !== undefined && { text }),
    ...(marks && { marks }),
    ...(attrs && { attrs }),
    ...(content && { content }),
  };
}

/** The tree without unknown fields. One invalid node or mark makes all of it invalid. */
const validateRichTextDocument = (value: unknown): RichTextNode | null => validateNode(value, 0);

/** A text that can't be read gives a document without content. */
export const parseRichTextDoc = (richText: string): RichTextDoc =>
  validateRichTextDocument(parseJsonOrUndefined(richText)) ?? { type: 'doc' };

/** The nodes of a tree, in reading order. */
export function* richTextNodesOf(node: RichTextNode): Generator<RichTextNode> {
  yield node;
  for (const child of node.content ?? []) yield* richTextNodesOf(child);
}
