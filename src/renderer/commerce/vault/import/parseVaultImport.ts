import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { delimiterOf, readDelimited } from '../../../file-viewers/spreadsheet/delimited.ts';
import {
  type ExportSource,
  headerIndexOf,
  vaultImportRecordOf,
  vaultImportSourceOf,
} from './exportFormats.ts';
import { type ImportLine, previewImportedCard, previewImportedLogin, vaultKeysOf } from './previewItems.ts';

export type ParsedImport =
  { kind: 'unrecognized' } | { kind: 'parsed'; format: ExportSource; rows: ImportLine[] };

interface ImportSource {
  text: string;
  /** What the vault has already. */
  existing: readonly VaultCredential[];
  cardsEnabled: boolean;
  now: Date;
}

/** Reads what another password manager has exported. Nothing is saved yet. */
export function parseVaultImport({ text, existing, cardsEnabled, now }: ImportSource): ParsedImport {
  const content = text.replace(/^\uFEFF/, '');
  const [header, ...rows] = readDelimited(content, delimiterOf(content, 'export.csv'), Infinity).rows;
  const index = header && headerIndexOf(header);
  const format = index && vaultImportSourceOf(index);
  if (!format) return { kind: 'unrecognized' };

  const context = { ...vaultKeysOf(existing), cardsEnabled, now };
  return {
    kind: 'parsed',
    format,
    rows: rows.flatMap((cells, place): ImportLine[] => {
      if (cells.every((cell) => cell.trim() === '')) return [];
      const row = place + 1;
      const record = vaultImportRecordOf(format, cells, index);
      if (record.kind === 'login') return [previewImportedLogin(row, record, context)];
      if (record.kind === 'card') return [previewImportedCard(row, record, context)];
      const status = { kind: 'skipped', reason: 'unsupported-item' } as const;
      return [{ preview: { row, kind: 'other', primary: record.title, secondary: '', status }, item: null }];
    }),
  };
}
