import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { byteSizeText } from '../../platform/messages/byteSizeText.ts';
import { type ImportStatus } from './importSkillFiles.ts';
import { text } from './messages.ts';
import { type SkippedFile, TEXT_EXTENSIONS } from './readPickedFiles.ts';
import { LONGEST_SKILL, MAX_BOT_SKILLS } from './skillLimits.ts';

type TextTools = Pick<Texts, 'say' | 'locale'>;

const kindsIn = (locale: string) =>
  new Intl.ListFormat(locale, { type: 'unit' }).format(TEXT_EXTENSIONS.map((extension) => `.${extension}`));

/** A sentence for each reason for which files were left out. */
export function skippedSummaryTexts({ say, locale }: TextTools, skipped: readonly SkippedFile[]): string[] {
  const reasons = [
    ['unsupported', text.skippedUnsupported],
    ['too-large', text.skippedTooLarge],
    ['empty', text.skippedEmpty],
    ['too-many-skills', text.skippedTooMany],
  ] as const;
  return reasons.flatMap(([reason, message]) => {
    const count = skipped.filter((file) => file.reason === reason).length;
    if (count === 0) return [];
    const limit = byteSizeText(LONGEST_SKILL, locale);
    return say(message, { count, limit, kinds: kindsIn(locale), most: MAX_BOT_SKILLS });
  });
}

/** What came of an import. `staged`: it waits to be added with the rest of a form. */
export function importBanner(
  status: ImportStatus,
  texts: TextTools,
  mode: 'added' | 'staged' = 'added',
): { kind: 'success' | 'error'; text: string } | null {
  const { say, locale } = texts;
  switch (status.kind) {
    case 'idle':
    case 'reading':
      return null;
    case 'failed':
      return { kind: 'error', text: say(text.wentWrong) };
    case 'done': {
      const counted = say(mode === 'staged' ? text.filesStaged : text.filesAdded, { count: status.added });
      return {
        kind: 'success',
        text: joinPhrasePieces(locale, [counted, ...skippedSummaryTexts(texts, status.skipped)]),
      };
    }
    case 'nothing': {
      // A user who has picked another kind of file learns the right kinds from the summary.
      const isUnsupported = status.skipped.some(({ reason }) => reason === 'unsupported');
      const lead = isUnsupported
        ? say(text.nothingAdded)
        : say(text.onlyTextFiles, { kinds: kindsIn(locale) });
      return {
        kind: 'error',
        text: joinPhrasePieces(locale, [lead, ...skippedSummaryTexts(texts, status.skipped)]),
      };
    }
  }
}
