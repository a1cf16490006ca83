export const catalogNames = ['host', 'shell', 'conversation', 'settings', 'commerce-kit'] as const;
export type CatalogName = (typeof catalogNames)[number];

/** The pages' folders whose texts aren't in the shell's catalog. */
const catalogOfArea: Readonly<Record<string, CatalogName>> = {
  chat: 'conversation',
  media: 'conversation',
  'file-viewers': 'conversation',
  'document-editor': 'conversation',
  pages: 'conversation',
  'app-publishing': 'conversation',
  library: 'conversation',
  commerce: 'conversation',
  voice: 'conversation',
  meetings: 'conversation',
  tasks: 'conversation',
  'agent-requests': 'conversation',
  'settings-rows': 'settings',
  'connection-check': 'settings',
  settings: 'settings',
  computer: 'settings',
  connectors: 'settings',
  usage: 'settings',
  billing: 'settings',
  'commerce-kit': 'commerce-kit',
  updates: 'settings',
};

/** Who loads translations. The commerce kit loads its own, with its first dialog. */
export const readers = ['host', 'pages', 'commerce-kit'] as const;
export type Reader = (typeof readers)[number];

const readerOf = (catalog: CatalogName): Reader =>
  catalog === 'host' || catalog === 'commerce-kit' ? catalog : 'pages';

/** Where the texts of a file go. The path is relative to `src`. */
export function catalogsOf(path: string): readonly CatalogName[] {
  const [process = '', area = ''] = path.split('/');
  if (process === 'renderer') return [catalogOfArea[area] ?? 'shell'];
  return process === 'foundation' || process === 'card-formats' ? ['host', 'conversation'] : ['host'];
}

/** Who shows the texts of a file. */
export const readersOf = (path: string): readonly Reader[] => catalogsOf(path).map(readerOf);
