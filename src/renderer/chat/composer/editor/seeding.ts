import type { Node, Schema } from '@tiptap/pm/model';
import {
  documentOfPrompt,
  type PromptContent,
  promptTextOf,
} from '../../../client/rich-text/promptDocument.ts';
import { parseRichTextDoc, type RichTextDoc } from '../../../client/rich-text/richTextDoc.ts';

export const isEmptyDocument = ({ childCount, firstChild }: Node): boolean =>
  childCount === 1 && firstChild?.isTextblock === true && firstChild.content.size === 0;

export function contentOfDocument(doc: Node): PromptContent {
  if (isEmptyDocument(doc)) return { prompt: '' };
  const json: RichTextDoc = doc.toJSON();
  return { prompt: promptTextOf(json), richText: JSON.stringify(json) };
}

function storedDocument(schema: Schema, richText: string): Node | null {
  try {
    const doc = schema.nodeFromJSON(parseRichTextDoc(richText));
    doc.check();
    return doc.type === schema.topNodeType ? doc : null;
  } catch {
    // Written by another editor or another version. The plain prompt says the same.
    return null;
  }
}

export const documentOfContent = (schema: Schema, { prompt, richText }: PromptContent): Node =>
  (richText ? storedDocument(schema, richText) : null) ?? schema.nodeFromJSON(documentOfPrompt(prompt));

/** Where an offset into a prompt lies in the document that has a paragraph for each of its lines. */
export const positionOfOffset = (prompt: string, offset: number): number =>
  offset + prompt.slice(0, offset).split('\n').length;
