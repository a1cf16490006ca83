import type {
  ConnectorGrantResolution,
  LocalToolResolution,
} from '../../../contracts/coordinator/methods/requests.ts';
import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import type { BotColor } from '../../platform/mascot/design/colors.ts';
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

export interface Appearance {
  shape: AvatarShape;
  color: BotColor;
}

/** What is chosen and typed in a question, and not sent yet. */
export interface WidgetDraft {
  selected: readonly string[];
  ownWords: string;
}

/** An answer on its way, or why it didn't arrive. `choice` names the control that was pressed. */
export type AnswerFlight =
  | { kind: 'sending'; choice?: string }
  | { kind: 'failed'; choice?: string; cause: 'refused' | 'unknown' | 'failed'; text?: string };

/** What a card remembers until the transcript has it, by kind. A new kind is a line here. */
export interface LocalAnswerValues {
  'auto-review': string;
  /** The entry id of the member that was paged to. */
  'auto-review-stack-page': string;
  /** A standing rule took the place of the approval that was asked for. */
  'allow-rule-replaced': true;
  'answer-running': AnswerFlight;
  'appearance-draft': Appearance;
  'appearance-saved': Appearance;
  'card-always-allow': true;
  'connector-grant': ConnectorGrantResolution;
  'connect-awaited': AwaitedConnect;
  'draft-body': string;
  'draft-email-edits': DraftEmailEdits;
  'draft-mark-internal': boolean;
  'flight-book': string;
  'local-tool-permission': LocalToolResolution;
  'messages-permission': 'continue' | 'skip';
  'phone-call-answer': string;
  'publish-answer': 'publish' | 'cancel';
  'travel-detail-ask': string;
  'virtual-card-answer': string;
  // LATER(commerce): the kinds of a submission.
  'virtual-card-submit': { kind: string };
  widget: LocalWidgetAnswer;
  'widget-draft': WidgetDraft;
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
