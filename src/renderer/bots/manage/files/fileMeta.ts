import type { UserStoreFile } from '../../../../contracts/host/botContents.ts';
import { formatByteSize } from '../../../platform/text/formatByteSize.ts';

export const dateText = (atMs: number, locale: string): string =>
  new Intl.DateTimeFormat(locale, { dateStyle: 'medium' }).format(atMs);

export const fileMetaOf = ({ sizeBytes, updatedAtMs }: UserStoreFile, locale: string): string =>
  `${formatByteSize(sizeBytes, locale)} · ${dateText(updatedAtMs, locale)}`;
