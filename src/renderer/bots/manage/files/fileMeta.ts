import type { UserStoreFile } from '../../../../contracts/host/botContents.ts';
import { byteSizeText } from '../../../platform/messages/byteSizeText.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';

export const fileMetaOf = ({ sizeBytes, updatedAtMs }: UserStoreFile, locale: string): string =>
  `${byteSizeText(sizeBytes, locale)} · ${dateText(updatedAtMs, 'date', locale)}`;
