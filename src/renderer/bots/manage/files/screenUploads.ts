import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import {
  BOT_FILE_LIMITS,
  type BotFileProblem,
  botFileUploadProblemOf,
  libraryUsageOf,
} from '../../../../foundation/model/files/botFileLimits.ts';
import type { KitToastNotice } from '../../../platform/app-kit/banner/KitToast.tsx';
import { byteSizeText } from '../../../platform/messages/byteSizeText.ts';
import { text } from './messages.ts';

const NAMED = 8;

interface Candidate {
  name: string;
  size: number;
}

type SkipReason = BotFileProblem | 'hidden-name';

export interface UploadOutcome {
  added: number;
  failed: number;
  skipped: readonly { file: Candidate; reason: SkipReason }[];
}

/** Without folders, and without the unseen characters that could make a name read as another. */
export const storedNameOf = (name: string): string =>
  name
    .normalize('NFC')
    .replace(/[\p{Cc}\p{Bidi_Control}]/gu, '')
    .replace(/^.*[\\/]/s, '')
    .trim();

/** In the order picked: each file is judged with those before it counted in. */
export function screenBotFileUploads<Picked extends Candidate>(
  candidates: readonly Picked[],
  library: readonly { sizeBytes: number }[],
) {
  const usage = libraryUsageOf(library);
  const accepted: Picked[] = [];
  const skipped: { file: Picked; reason: SkipReason }[] = [];
  for (const file of candidates) {
    const name = storedNameOf(file.name);
    const reason =
      name === '' || name.startsWith('.') ? 'hidden-name' : botFileUploadProblemOf(file.size, usage)?.kind;
    if (reason) {
      skipped.push({ file, reason });
      continue;
    }
    accepted.push(file);
    usage.fileCount++;
    usage.totalBytes += file.size;
  }
  return { accepted, skipped };
}

/** The picked files that would replace a file in the library, or one picked before them. */
export function replacementsAmong<Picked extends Candidate>(
  picked: readonly Picked[],
  library: readonly { name: string }[],
): Picked[] {
  const names = [...library, ...picked].map(({ name }) => storedNameOf(name));
  return picked.filter(({ name }, index) => names.indexOf(storedNameOf(name)) < library.length + index);
}

/** The names of a whole folder would fill the window, and push what is said of them out of sight. */
export function fileNamesText(
  { say, locale }: Pick<Texts, 'say' | 'locale'>,
  names: readonly string[],
): string {
  const count = names.length - NAMED;
  const named = count > 0 ? [...names.slice(0, NAMED), say(text.more, { count })] : names;
  return new Intl.ListFormat(locale).format(named);
}

function botFileSkipMessagesOf(
  texts: Pick<Texts, 'say' | 'locale'>,
  skipped: UploadOutcome['skipped'],
): string[] {
  const { say, locale } = texts;
  const { fileBytes, fileCount, totalBytes } = BOT_FILE_LIMITS;
  const messages = [
    ['too-large', text.tooLarge, byteSizeText(fileBytes, locale)],
    ['empty', text.empty, ''],
    ['hidden-name', text.hiddenName, ''],
    ['too-many-files', text.tooMany, fileCount.toLocaleString(locale)],
    ['over-total-bytes', text.overTotal, byteSizeText(totalBytes, locale)],
  ] as const;
  return messages.flatMap(([reason, message, limit]) => {
    const names = skipped.filter((one) => one.reason === reason).map(({ file }) => file.name);
    if (names.length === 0) return [];
    return say(message, { limit, empty: names.length, names: fileNamesText(texts, names) });
  });
}

export function botFileUploadSummaryOf(
  { added, failed, skipped }: UploadOutcome,
  texts: Pick<Texts, 'say' | 'locale'>,
): KitToastNotice | null {
  if (added + failed + skipped.length === 0) return null;
  const { say } = texts;
  const sentences = [
    added > 0 && say(text.added, { count: added }),
    failed > 0 && say(text.failed, { count: failed }),
    added + failed === 0 && say(text.nothingAdded),
    ...botFileSkipMessagesOf(texts, skipped),
  ];
  return {
    kind: failed > 0 || added === 0 ? 'error' : 'success',
    text: joinPhrasePieces(texts.locale, sentences),
  };
}
