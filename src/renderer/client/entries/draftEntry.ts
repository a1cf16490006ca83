import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import {
  type DraftOfType,
  emailDraft,
  iMessageDraft,
  meetingChatDraft,
  slackDraft,
} from '../../../foundation/model/bots/outboundDraft.ts';
import { anyValue, text } from '../../../foundation/validate/namedValidators.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  type Checked,
  rpcArray,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../../foundation/validate/rpcValidator.ts';

const optionalText = rpcOptional(text);

const emailRoute = rpcObject({
  macMail: rpcOptional(rpcObject({ machineId: text, machineLabel: optionalText })),
  attachments: rpcOptional(rpcArray(rpcObject({ path: text, filename: text }))),
  signatureHtml: optionalText,
  sendingAddresses: rpcOptional(rpcArray(text)),
});
const slackRoute = rpcObject({ channelId: optionalText, threadTs: optionalText });
const verifiedEmail = rpcObject({ replyTo: rpcOptional(anyValue) });
const verifiedSlack = rpcObject({
  teamId: optionalText,
  conversationId: optionalText,
  thread: optionalText,
  workspace: optionalText,
  /** Names of the people and channels that the body mentions, by id. */
  names: rpcOptional(rpcRecord(text)),
});

export type EmailRoute = Checked<typeof emailRoute>;

/** A draft as the Bot posted it, with the way that it will take. */
export type PostedDraft =
  | { type: 'email-draft'; draft: DraftOfType<'email-draft'>; route: EmailRoute; replyTo?: string }
  | {
      type: 'slack-draft';
      draft: DraftOfType<'slack-draft'>;
      route?: Checked<typeof slackRoute>;
      verified?: Checked<typeof verifiedSlack>;
    }
  | { type: 'meeting-chat-draft'; draft: DraftOfType<'meeting-chat-draft'>; isMeetingInternal: boolean }
  | { type: 'imessage-draft'; draft: DraftOfType<'imessage-draft'>; isGroupUnconfirmed: boolean };

export type PostedDraftOf<Type extends PostedDraft['type']> = Extract<PostedDraft, { type: Type }>;

type Check<T> = { check(value: unknown, path: never[]): { ok: true; value: T } | { ok: false } };

function read<T>(validator: Check<T>, value: unknown): T | undefined {
  const checked = validator.check(value, []);
  return checked.ok ? checked.value : undefined;
}

const ofPlatform = (platform: string, route: unknown) =>
  isUnknownRecord(route) && route.platform === platform ? route : undefined;

/** Null for any other entry, and for a draft that can't be shown whole. */
export function postedDraftOf(entry: TranscriptEntry): PostedDraft | null {
  if (entry.kind !== 'send-message') return null;
  const { message, draftRoute, draftRouteVerified } = entry;
  switch (message.type) {
    case 'email-draft': {
      const draft = read(emailDraft, message.draft);
      const route = read(emailRoute, ofPlatform('email', draftRoute) ?? {});
      const { replyTo } = read(verifiedEmail, ofPlatform('email', draftRouteVerified)) ?? {};
      const answered = isUnknownRecord(replyTo) ? replyTo.subject : replyTo;
      return draft && route
        ? { type: 'email-draft', draft, route, replyTo: typeof answered === 'string' ? answered : undefined }
        : null;
    }
    case 'slack-draft': {
      const draft = read(slackDraft, message.draft);
      const route = read(slackRoute, ofPlatform('slack', draftRoute));
      const verified = read(verifiedSlack, ofPlatform('slack', draftRouteVerified));
      return draft ? { type: 'slack-draft', draft, route, verified } : null;
    }
    case 'meeting-chat-draft': {
      const draft = read(meetingChatDraft, message.draft);
      return draft
        ? { type: 'meeting-chat-draft', draft, isMeetingInternal: message.meetingInternal === true }
        : null;
    }
    case 'imessage-draft': {
      const draft = read(iMessageDraft, message.draft);
      if (!draft?.to && !draft?.chatId) return null;
      const isGroupUnconfirmed = !draft.to && !ofPlatform('imessage', draftRouteVerified);
      return { type: 'imessage-draft', draft, isGroupUnconfirmed };
    }
    default:
      return null;
  }
}

export type DraftMode = 'editable' | 'sending' | 'saving' | 'settled';

export function draftModeOf({ draftSendState, draftSaveState }: SendMessageEntry): DraftMode {
  if (draftSendState != null) return draftSendState === 'sending' ? 'sending' : 'settled';
  if (draftSaveState != null) return draftSaveState === 'saving' ? 'saving' : 'settled';
  return 'editable';
}
