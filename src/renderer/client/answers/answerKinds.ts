import type { LocalWidgetAnswer } from '../entries/widgetState.ts';

export type DraftEmailEdits = Readonly<Record<string, unknown>>;

export interface ZellFollow {
  username: string;
  state: 'asked' | 'opened';
}

export interface AwaitedConnect {
  platform: string;
  /** Of the platform's connection, when the wait began. */
  revision: number;
  startedAtMs: number;
}

/** What a card remembers until the transcript has it, by kind. A new kind is a line here. */
export interface LocalAnswerValues {
  'auto-review': string;
  /** The entry id of the member that was paged to. */
  'auto-review-stack-page': string;
  /** A standing rule took the place of the approval that was asked for. */
  'allow-rule-replaced': true;
  'answer-running': true;
  'answer-given': LocalWidgetAnswer;
  'card-always-allow': true;
  'connect-awaited': AwaitedConnect;
  'draft-body': string;
  'draft-email-edits': DraftEmailEdits;
  'draft-mark-internal': boolean;
  'flight-book': string;
  'phone-call-answer': string;
  'travel-detail-ask': string;
  'virtual-card-answer': string;
  // LATER(commerce): the kinds of a submission.
  'virtual-card-submit': { kind: string };
  'zell-draft-removed-media': readonly string[];
  'zell-draft-sent': string;
  'zell-follow': ZellFollow;
}

export type LocalAnswerKind = keyof LocalAnswerValues;

/** The kinds whose value is a text. */
export type TextAnswerKind = {
  [Kind in LocalAnswerKind]: LocalAnswerValues[Kind] extends string ? Kind : never;
}[LocalAnswerKind];

export interface AnswerKey {
  agentId: string;
  /** An entry's id, or parts joined by `answerKeyOf`. Only the bare id ends when its entry is settled. */
  entryId: string;
}

export const answerKeyOf = (...parts: readonly (string | number)[]): string => parts.join('\0');
