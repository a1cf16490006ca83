import { choice, flag, nonEmptyText, text, textMatching } from '../../foundation/validate/namedValidators.ts';
import { isNonEmptyText, isTextUpTo, isWholeNumberIn } from '../../foundation/validate/bounded.ts';
import { avatarColors } from '../../foundation/model/bots/avatarColors.ts';
import { allAvatarShapes } from '../../foundation/model/bots/avatarShapes.ts';
import { payloadRead } from '../../foundation/validate/payload.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { type Checked, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';

const color = textMatching('colour', (value) => /^#[0-9a-f]{6}$/.test(value));

/** A Bot as it looks on the desktop, beyond the pages that know it. */
export const mountableBot = rpcObject({
  agentId: nonEmptyText,
  name: text,
  /** Whether it lives on the server. A Bot's computer takes smaller files. */
  isServerHosted: flag,
  markSvgDataUrl: textMatching('drawing', (value) => value.startsWith('data:image/svg+xml')),
  /** The key of a photo that the host fetches, and that is shown in the drawing's place. */
  photo: rpcOptional(text),
  /** The colours of the user's own messages to this Bot. */
  userBubble: rpcObject({ fill: color, text: color }),
});
export type MountableBot = Checked<typeof mountableBot>;

export interface DesktopMount {
  /** Whether this desktop has room for the panel, and somebody is signed in. */
  isSupported: boolean;
  /** Whether this account has it, too. */
  isAvailable: boolean;
  /** The Bot that is mounted. */
  agentId: string | null;
  /** What was said before this time has no place on the desktop. */
  sinceMs: number;
}

export interface PanelHistoryMessage {
  id: string;
  from: 'bot' | 'user';
  text: string;
  attachmentCount: number;
}

/** How a Bot moves while it works. */
export const markMotion = rpcObject({
  shape: choice(...allAvatarShapes),
  color: choice(...avatarColors),
  state: choice('thinking', 'working'),
});
export type MarkMotion = Checked<typeof markMotion>;

const [LONGEST_ID, LONGEST_TEXT, MOST_ATTACHMENTS] = [512, 600, 1000];

function isPanelHistoryMessage(value: unknown): value is PanelHistoryMessage {
  return (
    isUnknownRecord(value) &&
    isNonEmptyText(value.id) &&
    isTextUpTo(value.id, LONGEST_ID) &&
    isOneOf(['bot', 'user'], value.from) &&
    isTextUpTo(value.text, LONGEST_TEXT) &&
    isWholeNumberIn(value.attachmentCount, 0, MOST_ATTACHMENTS)
  );
}

/** Malformed messages are dropped, and the others stay. */
export const panelHistory = payloadRead('messages', (value) =>
  Array.isArray(value) ? value.filter(isPanelHistoryMessage) : null,
);

export const PANEL_MESSAGE_LENGTH: number = LONGEST_TEXT;

export interface SubmittedPrompt {
  /** Names the prompt through all attempts to bring it to the page, so that it is sent once. */
  id: string;
  /** Whose Bot it is for. Another account may have signed in since. */
  accountSlot: string;
  agentId: string;
  prompt: string;
  attachments: { path: string; name: string; size: number }[];
  writtenAtMs: number;
}

export const promptEnd = choice('stored', 'failed');
