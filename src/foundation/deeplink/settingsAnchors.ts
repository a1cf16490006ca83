const SETTINGS_PANES = ['general', 'usage', 'updates', 'computers', 'vault'] as const;

export type SettingsPane = (typeof SETTINGS_PANES)[number];

interface SettingsAnchor {
  pane: SettingsPane;
  /** Other names, under which links may ask for the same setting. */
  aliases?: readonly string[];
}

/** Every setting that can be brought into view, and the pane that holds it. */
export const SETTINGS_ANCHORS = {
  account: { pane: 'general' },
  'account-name': { pane: 'general' },
  'account-email': { pane: 'general' },
  team: { pane: 'general' },
  'linked-workspaces': { pane: 'general' },
  appearance: { pane: 'general' },
  theme: { pane: 'general' },
  'bot-color': { pane: 'general' },
  'language-and-region': { pane: 'general' },
  language: { pane: 'general' },
  system: { pane: 'general' },
  microphone: { pane: 'general' },
  'hardware-acceleration': { pane: 'general' },
  'hardware-acceleration-restart': { pane: 'general' },
  'network-debugger': { pane: 'general' },
  'spell-check': { pane: 'general' },
  timezone: { pane: 'general' },
  'auto-review': { pane: 'general' },
  'security-keys': { pane: 'general' },
  passkeys: { pane: 'general' },
  'import-memory': { pane: 'general' },
  threads: { pane: 'general' },
  'quick-chat': { pane: 'general' },
  'team-bot-link-previews': { pane: 'general' },
  'unified-plan': { pane: 'general' },
  privacy: { pane: 'general' },
  'data-sharing': { pane: 'general' },
  'reference-photo': { pane: 'general' },
  contacts: { pane: 'general' },
  'shared-connectors': { pane: 'general' },
  usage: { pane: 'usage', aliases: ['usage-and-billing'] },
  'usage-limits': { pane: 'usage' },
  'orvo-bot-usage': { pane: 'usage', aliases: ['usage-breakdown'] },
  'personal-usage': { pane: 'usage' },
  'additional-usage': { pane: 'usage' },
  'usage-resets': { pane: 'usage' },
  'on-demand': { pane: 'usage' },
  'my-plan': { pane: 'usage' },
  plan: { pane: 'usage', aliases: ['manage-plan'] },
  billing: { pane: 'usage' },
  'app-version': { pane: 'updates' },
  'update-track': { pane: 'updates' },
  'automatic-updates': { pane: 'updates' },
  'your-computer': { pane: 'computers' },
  computers: { pane: 'computers' },
  'local-execution': { pane: 'computers' },
  'egress-routing': { pane: 'computers' },
  'manage-devices': { pane: 'computers' },
  'computer-use': { pane: 'computers' },
  'computer-use-apps': { pane: 'computers' },
  messages: { pane: 'computers' },
  'messages-read': { pane: 'computers' },
  'messages-send': { pane: 'computers' },
  'messages-send-without-asking': { pane: 'computers' },
  'messages-allowed-recipients': { pane: 'computers' },
  'bot-computer': { pane: 'computers' },
  'update-computer': { pane: 'computers' },
  'reset-computer': { pane: 'computers' },
} as const satisfies Record<string, SettingsAnchor>;

export type SettingsAnchorId = keyof typeof SETTINGS_ANCHORS;

export interface SettingsPlace {
  pane: SettingsPane;
  /** Null for the pane as a whole. */
  anchor: SettingsAnchorId | null;
}

const placeOfId = new Map<string, SettingsPlace>(
  SETTINGS_PANES.map((pane) => [pane, { pane, anchor: null }]),
);
for (const [id, { pane, aliases = [] }] of Object.entries<SettingsAnchor>(SETTINGS_ANCHORS))
  for (const name of [id, ...aliases]) placeOfId.set(name, { pane, anchor: id as SettingsAnchorId });

/** What a link may name: the panes, the anchors and their aliases. */
export const SETTINGS_IDS: readonly string[] = [...placeOfId.keys()];

export const settingsPlaceOf = (id: string): SettingsPlace | null => placeOfId.get(id) ?? null;
