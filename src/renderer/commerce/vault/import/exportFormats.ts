export type ExportSource = 'bitwarden' | 'lastpass' | 'firefox' | '1password' | 'safari' | 'chrome';

/** What one line of an export holds, as it was found. */
export type ImportRecord =
  | { kind: 'login'; title: string; username: string; password: string; sites: string[] }
  | {
      kind: 'card';
      title: string;
      brand: string;
      number: string;
      expiry: string;
      csc: string;
      holderName: string;
    }
  | { kind: 'other'; title: string };

export interface HeaderIndex {
  has(...columns: string[]): boolean;
  cell(row: readonly string[], column: string): string;
}

export function headerIndexOf(header: readonly string[]): HeaderIndex {
  const places = new Map(
    header.map((name, place) => [name.trim().toLowerCase(), place] as const).toReversed(),
  );
  return {
    has: (...columns) => columns.every((column) => places.has(column)),
    cell: (row, column) => row[places.get(column) ?? -1] ?? '',
  };
}

/** Finds out which program wrote the export, by its columns. */
export function vaultImportSourceOf({ has }: HeaderIndex): ExportSource | undefined {
  if (has('login_uri', 'login_username', 'login_password')) return 'bitwarden';
  if (has('url', 'username', 'password', 'extra', 'name', 'grouping')) return 'lastpass';
  if (!has('url', 'username', 'password')) return undefined;
  if (['httprealm', 'formactionorigin', 'guid'].some((column) => has(column))) return 'firefox';
  if (has('title')) {
    const isMarked = ['favorite', 'archived', 'tags'].some((column) => has(column));
    return isMarked || (has('notes') && !has('otpauth')) ? '1password' : 'safari';
  }
  return has('name') ? 'chrome' : undefined;
}

const LASTPASS_NOTE_URL = 'http://sn';
const LASTPASS_CARD = /^NoteType:\s*Credit Card$/i;

export function vaultImportRecordOf(
  source: ExportSource,
  row: readonly string[],
  { cell }: HeaderIndex,
): ImportRecord {
  const trimmed = (column: string) => cell(row, column).trim();
  const url = trimmed('url');
  const login = (title: string, sites = url ? [url] : []): ImportRecord => ({
    kind: 'login',
    title,
    username: cell(row, 'username'),
    password: cell(row, 'password'),
    sites,
  });
  switch (source) {
    case 'bitwarden': {
      const type = trimmed('type').toLowerCase();
      if (type && type !== 'login') return { kind: 'other', title: trimmed('name') };
      return {
        kind: 'login',
        title: trimmed('name'),
        username: cell(row, 'login_username'),
        password: cell(row, 'login_password'),
        sites: cell(row, 'login_uri')
          .split(/[\s,]+/)
          .filter(Boolean),
      };
    }
    case 'lastpass':
      return url === LASTPASS_NOTE_URL
        ? lastPassNoteOf(trimmed('name'), cell(row, 'extra'))
        : login(trimmed('name'));
    case 'firefox':
      return url.startsWith('chrome://') ? { kind: 'other', title: url } : login('');
    case 'chrome':
      return login(trimmed('name'));
    default:
      return login(trimmed('title'));
  }
}

function lastPassNoteOf(title: string, note: string): ImportRecord {
  const lines = note.split(/\r?\n|\r/);
  if (!LASTPASS_CARD.test(lines[0]?.trim() ?? '')) return { kind: 'other', title };
  const field = (name: string) =>
    lines
      .find((line) => line.startsWith(`${name}:`))
      ?.slice(name.length + 1)
      .trim() ?? '';
  return {
    kind: 'card',
    title,
    brand: field('Type'),
    number: field('Number'),
    expiry: field('Expiration Date'),
    csc: field('Security Code'),
    holderName: field('Name on Card'),
  };
}
