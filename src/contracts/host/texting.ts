/** Whether texts can be sent to the address, judging by its form. */
export const isTextingEmail = (text: string): boolean =>
  text.length <= 320 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

/** Texting the code to the line links the phone that it comes from. */
export interface LinkCode {
  code: string;
  expiresAtMs: number;
  lineNumber: string;
  linkMessage: string;
  smsUri: string;
  arrivedAsSms: boolean;
}

export interface LinkStatus {
  lineNumber: string | null;
  pendingCode: LinkCode | null;
  disabledByTeamAdmin: boolean;
}

export interface LinkedPhone {
  handleId: string;
  address: string;
  linkedAtMs: number;
  lastSeenAtMs: number | null;
}

/** Whether to offer texting to the user. */
export interface TextingPrompt {
  eligible: boolean;
  show: boolean;
  prefill: { prefillId: string; maskedAddress: string; source: 'link' | 'form_vault' | 'unknown' } | null;
}

export interface GroupChatLine {
  author: 'host' | 'member' | 'bot';
  member?: string;
  text: string;
  attachments: number;
  pending: boolean;
  /** How many lines before this one aren't shown. */
  omittedBefore: number;
  timestampMs?: number;
}

export type GroupChatLog =
  | { kind: 'shown'; lines: GroupChatLine[] }
  | { kind: 'ended'; stillInChat: boolean }
  | { kind: 'host_left' | 'unavailable' };
