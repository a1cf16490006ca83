import type { UserStoreFile } from '../../../../contracts/host/botContents.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { formatByteSize } from '../../../platform/text/formatByteSize.ts';

export const fileMetaOf = ({ sizeBytes, updatedAtMs }: UserStoreFile, locale: string): string =>
  `${formatByteSize(sizeBytes, locale)} · ${dateText(updatedAtMs, 'date', locale)}`;
