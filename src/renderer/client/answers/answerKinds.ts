import type { HotelDetailCard, RoomRate } from '../../../card-formats/hotels/hotels.ts';
import type {
  ConnectorGrantResolution,
  LocalToolResolution,
} from '../../../contracts/coordinator/methods/requests.ts';
import type { WalletPaymentMethod } from '../../../contracts/coordinator/virtualCards.ts';
import type { MemoryPromotion } from '../../../contracts/host/botMemories.ts';
import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import type { BotColor } from '../../platform/mascot/design/colors.ts';
import type { LocalWidgetAnswer } from '../entries/widgetState.ts';
import type { FormDraft } from './formDraft.ts';
import type { MarkedImage } from './imageMarks.ts';

/** The fields as typed: recipients are still one text. */
export type DraftEmailEdits = Partial<
  Record<'from' | 'to' | 'cc' | 'subject' | 'body' | 'removedSignatureHtml', string>
>;

/** A send or discard that was accepted, and that the entry doesn't show yet. */
export interface AcceptedDraftAction {
  action: 'send' | 'discard';
  /** The entry's state when the action began. */
  stateKey: string;
  acceptedAtMs: number;
}

export interface ZellFollow {
  username: string;
  state: 'asked' | 'opened';
}

export interface AwaitedConnect {
  platform: string;
  /** Revision of the platform's connection when the wait began. */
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

/** What is edited on an approval, and not sent yet. */
export interface ApprovalDraft {
  command?: string;
  values?: Readonly<Record<string, string | readonly string[]>>;
}

/** What is open and picked in a flight card. */
export interface FlightChoice {
  tabId?: string;
  shownCount?: number;
  offerId?: string | undefined;
  routeId?: string;
}

/** What is typed into a flight's travelers form. Values and issues are keyed by traveler and field. */
export interface TravelersDraft {
  values: Readonly<Record<string, string>>;
  shownIssues: readonly string[];
  useGivenContact: boolean;
  saveToProfile: boolean;
}

/** What is typed for a Bot's name or description, until that is saved. */
export interface ProfileEdit {
  typed: string;
  /** `overtaken`: somebody else has changed it meanwhile, and the user hasn't said yet which text stays. */
  state: 'typing' | 'saving' | 'refused' | 'overtaken';
  /** The saved texts that the user has written over knowingly. */
  seen: readonly string[];
}

/** How far the card of a team's setup has come. Never a secret's value. */
export interface SetupCardDraft {
  isExpanded?: boolean;
  isRunning?: boolean;
  /** What the user has ticked or unticked, by the row's key. */
  ticks?: ReadonlyMap<string, boolean>;
  /** The rows that were carried over, and mustn't be sent again. */
  savedKeys?: readonly string[];
  promoted?: MemoryPromotion;
  resultLines?: readonly string[];
  problems?: readonly string[];
}

/** How an order is paid and where it goes, where the user's choice differs from the Bot's. */
export interface OrderChoice {
  contactId?: string;
  paymentId?: string;
}

/**
 * What funds a purchase. The fields besides the id are for showing it while the wallet can't be read; some were stored
 * by their id alone.
 */
export type ChosenWalletMethod = Pick<WalletPaymentMethod, 'id' | 'brand' | 'last4'> & { name?: string };

export type VirtualCardAnswerGiven =
  'approved' | 'approved-in-link' | 'denied' | 'pay-another-way' | 'expired';

/** How far the answer to a purchase has come. While one is under way, no other begins. */
export type VirtualCardSubmit =
  | { kind: 'submitting' }
  | { kind: 'confirming' | 'cancelling'; ceremonyId: string }
  /** The user has no passkey yet. */
  | { kind: 'failed' };

/** An answer on its way, or why it didn't arrive. `choice` names the control that was pressed. */
export type AnswerFlight =
  | { kind: 'sending'; choice?: string }
  | { kind: 'failed'; choice?: string; cause: 'changed' | 'refused' | 'unknown' | 'failed'; text?: string };

/** What a card remembers until the transcript has it, by kind. A new kind is a line here. */
export interface LocalAnswerValues {
  'auto-review': string;
  /** The refusal of its whole stack didn't reach this request. */
  'auto-review-group-note': 'not-denied';
  /** The entry id of the member that was paged to. */
  'auto-review-stack-page': string;
  /** The text of the rule that "always allow" has replaced. */
  'allow-rule-replaced': string;
  /** The words of the rule that "always allow" was chosen for. */
  'always-allow-rule': string;
  'approval-draft': ApprovalDraft;
  'answer-running': AnswerFlight;
  'appearance-draft': Appearance;
  'appearance-saved': Appearance;
  /** How many of each extra, by its id. */
  'car-extras': ReadonlyMap<string, number>;
  'card-always-allow': true;
  /** How many items "More" has brought into view. */
  'card-shown-count': number;
  'connector-grant': ConnectorGrantResolution;
  'connect-awaited': AwaitedConnect;
  'credential-decision': 'approved' | 'denied';
  'draft-accepted': AcceptedDraftAction;
  /** The id of the approval that lies on this Mac for the draft's send. */
  'draft-approval': string;
  'draft-body': string;
  'draft-email-edits': DraftEmailEdits;
  'draft-mark-internal': boolean;
  /** The entry id of the draft that was paged to. */
  'draft-stack-page': string;
  'flight-book': string;
  'flight-choice': FlightChoice;
  'flight-travelers-draft': TravelersDraft;
  /** The room that is chosen at a hotel. */
  'hotel-rate': { room: HotelDetailCard['rooms'][number]; rate: RoomRate };
  /** The one that was marked last comes last. */
  'image-marks': readonly MarkedImage[];
  'local-tool-permission': LocalToolResolution;
  'messages-permission': 'continue' | 'skip';
  'order-choice': OrderChoice;
  'phone-call-answer': string;
  /** Outlasts the call, which may end in the middle of a word. */
  'phone-call-typed': string;
  'profile-edit': ProfileEdit;
  'publish-answer': 'publish' | 'cancel';
  'secret-submitted': true;
  'setup-card': SetupCardDraft;
  'travel-detail-ask': string;
  'user-form': 'submitted' | 'dismissed' | 'stale';
  'user-form-draft': FormDraft;
  'virtual-card-answer': VirtualCardAnswerGiven;
  'virtual-card-method': ChosenWalletMethod;
  'virtual-card-submit': VirtualCardSubmit;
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
  /**
   * An entry's id, or parts joined by `answerKeyOf`. Only answers under a bare id are dropped when their entry is
   * settled.
   */
  entryId: string;
}

export const answerKeyOf = (...parts: readonly (string | number)[]): string => parts.join('\0');

/** The first part of a joined key, mostly the id of its conversation. Undefined for a bare entry id. */
export const answerScopeOf = (entryId: string): string | undefined =>
  entryId.includes('\0') ? entryId.split('\0', 1)[0] : undefined;
