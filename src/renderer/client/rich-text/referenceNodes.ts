import { parseAgentStoreId } from '../../../foundation/model/bots/agentStores.ts';
import { parseCanvasId } from '../../../foundation/model/bots/canvasId.ts';
import { isKeyOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { RichTextAttrs, RichTextNode } from './richTextDoc.ts';

export const EVERYONE_MENTION_ID = 'everyone';

export const TODO_STATUSES = ['completed', 'in_progress', 'pending', 'cancelled'] as const;
export type TodoStatus = (typeof TODO_STATUSES)[number];

export interface ReferenceKind {
  /** The `data-type` of its HTML form. Null for a reference that has none. */
  dataType: string | null;
  attributes: readonly (keyof RichTextAttrs)[];
  /** What stands for it in the plain prompt. */
  textForm(attrs: RichTextAttrs): string;
}

export const pullRequestLabel = (prNumber: number | string, title?: string | null): string =>
  title?.trim() ? `#${prNumber} ${title.trim()}` : `#${prNumber}`;

const ownLabel = ({ label = '' }: RichTextAttrs) => label;

/** The inline nodes that stand for something the app knows, by their `type`. */
export const referenceKinds = {
  mention: {
    dataType: 'mention',
    attributes: ['id', 'label'],
    textForm: ({ id = '', label = id }) => `@${label}`,
  },
  workflowReference: {
    dataType: 'skill-reference',
    attributes: ['id', 'label', 'iconId', 'iconUrl'],
    textForm: ({ id = '', label = id }) => `/${label}`,
  },
  prReference: {
    dataType: 'pr-reference',
    attributes: ['prNumber', 'title', 'url'],
    textForm: ({ prNumber, title }) => (prNumber ? pullRequestLabel(prNumber, title) : ''),
  },
  reviewItemReference: {
    dataType: 'review-item-reference',
    attributes: ['id', 'label'],
    textForm: ({ id, label = '' }) => (id ? `${label} (review item ${id})` : label),
  },
  todoReference: { dataType: 'todo-reference', attributes: ['id', 'label', 'status'], textForm: ownLabel },
  quoteReference: {
    dataType: 'quote-reference',
    attributes: ['quote'],
    textForm: ({ quote }) => (quote ? `> ${quote.replace(/\r?\n/g, '\n> ')}` : ''),
  },
  canvasSelection: {
    dataType: 'canvas-selection',
    attributes: ['label', 'sourceFile', 'note', 'selection'],
    // What the user says comes first, since previews show only the beginning.
    textForm({ label = '', sourceFile, note }) {
      const place = [label, sourceFile].filter(Boolean).join(', ');
      return note?.trim() ? `“${note.trim()}” (${place})` : label;
    },
  },
  canvasReference: {
    dataType: null,
    attributes: ['canvasId', 'storeId', 'title', 'selectionQuote'],
    textForm: ({ title = '' }) => title,
  },
} as const satisfies Record<string, ReferenceKind>;

export type ReferenceType = keyof typeof referenceKinds;

export const isReferenceType = (type: unknown): type is ReferenceType => isKeyOf(referenceKinds, type);

/** Empty for a node that is no reference. */
export const textFormOf = ({ type, attrs }: Pick<RichTextNode, 'type' | 'attrs'>): string => {
  if (!isReferenceType(type)) return '';
  const present = Object.entries(attrs ?? {}).filter(([, value]) => value != null);
  return referenceKinds[type].textForm(Object.fromEntries(present));
};

const htmlNameOf = (attribute: string) =>
  `data-${attribute.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`;

/** Finds the HTML form of a reference, as the clipboard carries it. */
export const referenceSelectorOf = (type: Exclude<ReferenceType, 'canvasReference'>): string =>
  `span[data-type="${referenceKinds[type].dataType}"]${type === 'mention' ? '[data-id]' : ''}`;

/** The attributes of the span that is a reference's HTML form. Its content is the text form. */
export function referenceHtmlAttributes(
  type: Exclude<ReferenceType, 'canvasReference'>,
  attrs: Record<string, unknown>,
): Record<string, string> {
  const { dataType, attributes } = referenceKinds[type];
  const html: Record<string, string> = { 'data-type': dataType };
  if (type === 'mention') html.class = 'tamb-mention';
  for (const name of attributes) {
    const value = attrs[name];
    const hasItsType = name === 'prNumber' ? Number.isSafeInteger(value) : typeof value === 'string';
    if (hasItsType) html[htmlNameOf(name)] = String(value);
  }
  return html;
}

export function readReferenceHtml(
  type: ReferenceType,
  element: { getAttribute(name: string): string | null },
): RichTextAttrs {
  const read = (name: keyof RichTextAttrs) => {
    const value = element.getAttribute(htmlNameOf(name));
    if (name !== 'prNumber' || value === null) return value;
    return /^\d{1,15}$/.test(value) && Number(value) > 0 ? Number(value) : null;
  };
  const pairs = referenceKinds[type].attributes.map((name) => [name, read(name)] as const);
  return Object.fromEntries(pairs.filter(([, value]) => value !== null));
}

export interface CanvasReference {
  canvasId: string;
  storeId: string | null;
  title: string;
}

const MOST_TITLE_CHARACTERS = 200;

export function readCanvasReference(node: unknown): CanvasReference | undefined {
  if (!isUnknownRecord(node) || node.type !== 'canvasReference' || !isUnknownRecord(node.attrs)) return;
  const { canvasId, storeId: writtenStoreId, title } = node.attrs;
  const id = typeof canvasId === 'string' ? parseCanvasId(canvasId) : null;
  const namesStore = typeof writtenStoreId === 'string' && writtenStoreId !== '';
  const storeId = namesStore ? parseAgentStoreId(writtenStoreId) : null;
  if (!id?.ok || storeId === undefined) return;
  return {
    canvasId: id.value,
    storeId,
    title: typeof title === 'string' ? title.replace(/\s+/g, ' ').trim().slice(0, MOST_TITLE_CHARACTERS) : '',
  };
}
