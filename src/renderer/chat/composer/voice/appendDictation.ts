import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import { appendToPrompt } from '../appendToPrompt.ts';

const unspacedScript = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}。、，！？ー]/u;

/** A space, unless there is one, punctuation follows, or the script has none between words. */
export function dictationSeparator(before: string, text: string): string {
  const [last, first] = [before.slice(-1), text.slice(0, 1)];
  const needsNone =
    !/[^\s([]/.test(last) ||
    !/[^\s.,;:!?)\]]/.test(first) ||
    (unspacedScript.test(last) && unspacedScript.test(first));
  return needsNone ? '' : ' ';
}

export const appendDictation = (content: PromptContent, text: string): PromptContent =>
  appendToPrompt(content, dictationSeparator(content.prompt, text) + text);
