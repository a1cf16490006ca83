interface SliceShape {
  /** An entry of another version is not read. */
  schemaVersion: number;
  /** Whether each account has an entry of its own. */
  accountSensitive: boolean;
}

const perAccount = (schemaVersion: number): SliceShape => ({ schemaVersion, accountSensitive: true });
const perComputer = (schemaVersion: number): SliceShape => ({ schemaVersion, accountSensitive: false });

/** What the pages keep across restarts. The names are part of the stored keys, so they stay as they are. */
export const PERSISTED_SLICES = {
  'archived-threads': perAccount(1),
  'avatar-data': perAccount(1),
  'cart-checkouts': perAccount(1),
  'cloud-agents': perAccount(1),
  'code-host-sign-ins': perAccount(1),
  'composer-drafts': perAccount(1),
  'connect-logos': perAccount(1),
  'connected-apps': perAccount(1),
  'connector-account-names': perAccount(1),
  'connector-sign-ins': perAccount(1),
  'deleted-templates': perAccount(1),
  'dictated-words': perAccount(1),
  'dismissed-agents': perAccount(1),
  documents: perAccount(1),
  'entry-claims': perAccount(1),
  'host-capabilities': perAccount(1),
  'local-answers': perAccount(1),
  'notifications-card': perAccount(1),
  'open-purchases': perAccount(1),
  'page-comments': perAccount(1),
  'pinned-threads': perAccount(1),
  'pull-requests': perAccount(1),
  'quick-chat-words': perAccount(1),
  roster: perAccount(1),
  selection: perAccount(1),
  'send-journal': perAccount(2),
  'shell-account': perAccount(1),
  'sidebar-sections': perAccount(1),
  'speech-rate': perAccount(1),
  'task-addressee': perAccount(1),
  'team-templates': perAccount(1),
  'transcript-tails': perAccount(1),
  'unsaved-documents': perAccount(1),
  'unsent-bot-settings': perAccount(1),
  'unsent-server-bot-settings': perAccount(1),
  'usage-warning': perAccount(1),
  'voice-calls': perAccount(1),
  'voice-memos': perAccount(1),
  'weekly-usage': perAccount(1),

  'claimed-line-numbers': perComputer(1),
  'cloud-agent-open-target': perComputer(1),
  'device-onboarded': perComputer(1),
  'input-device': perComputer(1),
  'quick-chat-bot': perComputer(1),
  'shell-layout': perComputer(3),
} as const satisfies Record<string, SliceShape>;

export type PersistedSliceName = keyof typeof PERSISTED_SLICES;

/** What the keys of everything that the pages keep for an account begin with. */
export const accountKeyPrefixes = (accountSlot: string): string[] => [
  `account/${encodeURIComponent(accountSlot)}/`,
  `team/${encodeURIComponent(accountSlot)}/`,
];
export const GLOBAL_KEY_PREFIX = 'global/';

/** The refusal of a call that was meant for an account which isn't signed in any more. */
export const ACCOUNT_CHANGED = 'client/account-changed';
