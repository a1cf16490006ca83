import { wordGap } from '../../../../foundation/plain-text/wordGap.ts';
import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import { appendToPrompt } from '../appendToPrompt.ts';

export const appendDictation = (content: PromptContent, text: string): PromptContent =>
  appendToPrompt(content, wordGap(content.prompt, text) + text);
