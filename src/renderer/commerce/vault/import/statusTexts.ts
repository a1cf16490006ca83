import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { ExportSource } from './exportFormats.ts';
import { text } from './messages.ts';
import type { ImportProblem, ImportStatus } from './previewItems.ts';

export const SOURCE_TEXTS: Record<ExportSource, MessageId> = {
  chrome: text.chrome,
  bitwarden: text.bitwarden,
  lastpass: text.lastpass,
  firefox: text.firefox,
  '1password': text.onepassword,
  safari: text.safari,
};

const PROBLEM_TEXTS: Record<ImportProblem, MessageId> = {
  'missing-website': text.missingWebsite,
  'invalid-website': text.invalidWebsite,
  'not-https': text.notHttps,
  'missing-password': text.missingPassword,
  'too-long': text.tooLong,
  'invalid-card-number': text.invalidNumber,
  'invalid-expiry': text.invalidExpiry,
  'expired-card': text.expired,
  'invalid-security-code': text.invalidCode,
};

export function statusTextOf(status: ImportStatus): MessageId {
  switch (status.kind) {
    case 'ready':
      return text.ready;
    case 'duplicate':
      return text.duplicate;
    case 'invalid':
      return PROBLEM_TEXTS[status.problem];
    case 'skipped':
      return status.reason === 'cards-off' ? text.cardsOff : text.unsupported;
  }
}
