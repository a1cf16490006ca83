import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

export interface WidgetOption {
  value: string;
  label: string;
  description?: string;
}

/** A question of the Bot, with answers to choose from. */
export interface Widget {
  prompt: string;
  helpText?: string;
  options: readonly WidgetOption[];
  allowCustom: boolean;
  multiSelect: boolean;
}

/** What the user did on this page, until the transcript has it. */
export type LocalWidgetAnswer = { kind: 'answered'; value: string } | { kind: 'dismissed' };

export type WidgetQuestionState =
  | { kind: 'card' }
  | { kind: 'dismissed'; prompt: string }
  | { kind: 'resolved'; prompt: string; answer: string }
  /** The answer stands in the conversation as the user's message. */
  | { kind: 'question'; prompt: string };

/** Null unless the entry is a widget with a prompt. */
export function widgetOf(entry: TranscriptEntry): Widget | null {
  if (entry.kind !== 'send-message' || entry.message.type !== 'widget') return null;
  const { widget } = entry.message;
  if (!isUnknownRecord(widget) || typeof widget.prompt !== 'string') return null;
  return {
    prompt: widget.prompt,
    helpText: textOf(widget.helpText),
    options: Array.isArray(widget.options) ? widget.options.flatMap(readOption) : [],
    allowCustom: widget.allowCustom === true,
    multiSelect: widget.multiSelect === true,
  };
}

function readOption(option: unknown): WidgetOption[] {
  if (!isUnknownRecord(option)) return [];
  const value = textOf(option.value) ?? textOf(option.label);
  if (value === undefined) return [];
  return [{ value, label: textOf(option.label) ?? value, description: textOf(option.description) }];
}

const textOf = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined);

export function widgetQuestionState(
  entry: SendMessageEntry,
  localAnswer?: LocalWidgetAnswer | null,
  isDismissedLocally = false,
): WidgetQuestionState {
  const prompt = widgetOf(entry)?.prompt;
  if (prompt === undefined) return { kind: 'card' };
  if (typeof entry.respondedValue === 'string')
    return entry.respondedValueEchoed
      ? { kind: 'question', prompt }
      : { kind: 'resolved', prompt, answer: entry.respondedValue };
  if (entry.widgetDismissed) return { kind: 'dismissed', prompt };
  if (localAnswer?.kind === 'answered') return { kind: 'resolved', prompt, answer: localAnswer.value };
  return localAnswer || isDismissedLocally ? { kind: 'dismissed', prompt } : { kind: 'card' };
}

/** An answer of several choices has one on each line. */
export const answerPartsOf = (answer: string): string[] =>
  answer
    .split('\n')
    .map((part) => part.trim())
    .filter(Boolean);
