/** The order in which the pages' folders may build on each other: each may import what stands before it. */
export const rendererLayers: readonly (readonly string[])[] = [
  ['platform'],
  ['client'],
  ['avatars'],
  ['settings-rows', 'media'],
  ['chat'],
  ['file-viewers'],
  ['document-editor'],
  ['pages'],
  ['app-publishing'],
  ['library'],
  ['commerce'],
  ['computer'],
  ['connectors'],
  ['voice'],
  ['messaging'],
  ['routines'],
  ['meetings'],
  ['tasks'],
  ['bots'],
  ['team-bot-pages'],
  ['agent-requests'],
  ['usage'],
  ['commerce-kit'],
  ['billing'],
  ['updates'],
  ['connection-check'],
  ['onboarding'],
  ['settings'],
  ['shell'],
  ['windows'],
];

/** What any process may import. Each of these may import only what stands before it. */
export const sharedLayers: readonly (readonly string[])[] = [
  ['foundation'],
  ['proto', 'card-formats'],
  ['contracts'],
];

/** Processes that run in a page: nothing of Node reaches them. */
export const pageProcesses: readonly string[] = ['renderer', 'bridges'];

/** Libraries that need Node as its own modules do. */
export const nodePackages: readonly string[] = [
  '@connectrpc/connect-node',
  '@napi-rs/keyring',
  'dbus-native',
  'sharp',
  'undici',
  'ws',
];

/** The part of the foundation that may use a page's globals (see `.oxlintrc.json`), and that only pages may import. */
export const pageFoundation = 'foundation/page/';

/** Who may know the interface of the desktop runtime. */
export const runtimeUsers: readonly string[] = ['boot', 'main-core', 'main-app', 'bridges'];

/** Who may know what implements that interface. */
export const runtimeStarters: readonly string[] = ['main-core/main.ts', 'main-core/browserStart.ts'];
