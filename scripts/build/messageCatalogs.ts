export const catalogNames = ['host', 'shell', 'conversation', 'settings', 'commerce-kit'] as const;
export type CatalogName = (typeof catalogNames)[number];

/** The pages' folders whose texts don't stand in the shell's catalog. */
const catalogOfArea: Readonly<Record<string, CatalogName>> = {
  chat: 'conversation',
  media: 'conversation',
  'file-viewers': 'conversation',
  documents: 'conversation',
  pages: 'conversation',
  'app-publishing': 'conversation',
  library: 'conversation',
  commerce: 'conversation',
  voice: 'conversation',
  meetings: 'conversation',
  tasks: 'conversation',
  'agent-requests': 'conversation',
  'settings-rows': 'settings',
  settings: 'settings',
  computer: 'settings',
  connectors: 'settings',
  usage: 'settings',
  billing: 'settings',
  'commerce-kit': 'commerce-kit',
  updates: 'settings',
};

/** Who loads a catalog's translations. The commerce kit loads its own, with its first dialog. */
export const readerOf = (catalog: CatalogName): 'host' | 'pages' | 'commerce-kit' =>
  catalog === 'host' || catalog === 'commerce-kit' ? catalog : 'pages';

/** Where the texts of a file go. The path is relative to `src`. */
export function catalogsOf(path: string): readonly CatalogName[] {
  const [process = '', area = ''] = path.split('/');
  if (process === 'renderer') return [catalogOfArea[area] ?? 'shell'];
  return process === 'foundation' || process === 'card-formats' ? ['host', 'conversation'] : ['host'];
}
