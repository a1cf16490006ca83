import { flag, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';
import { log } from '../exec/log.ts';
import { TitleMatch } from './titleMatch.ts';
import { quoted, ToolError } from './toolError.ts';

const MAX_LOOKALIKES = 5;

/** A calendar, or a list of reminders. */
export const container = rpcObject({ id: text, title: text, allowsModifications: flag });
export type Container = Checked<typeof container>;

const NOUNS = {
  calendar: { holder: 'calendar', holders: 'Calendars', contents: 'events' },
  reminders: { holder: 'list', holders: 'Lists', contents: 'reminders' },
};

/** The container that a Bot has named for something new. Never a guess. */
export function containerTitled(
  name: string,
  containers: readonly Container[],
  app: keyof typeof NOUNS,
): Container {
  const { holder, holders, contents } = NOUNS[app];
  const hint = `Ask the user which ${holder} to use, or leave it out for their default.`;
  const titlesOf = (some: readonly Container[], joiner = ', ') =>
    some.map(({ title }) => quoted(title)).join(joiner) || 'none';
  const writable = titlesOf(containers.filter(({ allowsModifications }) => allowsModifications));
  const missing = `no ${holder} is titled ${quoted(name)}, so nothing was added.`;

  const match = TitleMatch.match(name, containers, ({ title }) => title);
  switch (match.kind) {
    case 'match':
      if (match.found.title !== name) log.info(`mobile_write_${app}_loose_name_match`, { name: holder });
      if (match.found.allowsModifications) return match.found;
      throw new ToolError(
        'not_writable',
        `the ${holder} ${quoted(match.found.title)} doesn't allow new ${contents}, so nothing was added. ${holders} that do: ${writable}. ${hint}`,
      );
    case 'ambiguous':
      throw new ToolError(
        'ambiguous',
        `${quoted(name)} could be any of the ${holder}s ${titlesOf(match.candidates)}, so nothing was added. ${hint}`,
      );
    case 'typo':
      throw new ToolError(
        'not_found',
        `${missing} Did you mean ${titlesOf(match.candidates, ' or ')}? ${hint}`,
      );
    case 'none':
      throw new ToolError(
        'not_found',
        `${missing} ${holders} that take new ${contents}: ${writable}. ${hint}`,
      );
  }
}

interface Titled {
  id: string;
  title: string;
}

/** "C++ class" and "C class" are different events, so only spacing and the form of accents may differ. */
export function isTitledAs({ title }: Titled, currentTitle: string): boolean {
  const plain = (written: string) => written.normalize().replace(/\s+/g, ' ').trim();
  return plain(title) === plain(currentTitle);
}

/**
 * The error for a Bot whose id and title name different things. It offers what the Bot may have meant, the likeliest
 * first.
 */
export function titleMismatch<T extends Titled>(
  { noun, found, currentTitle }: { noun: 'event' | 'reminder'; found: T; currentTitle: string },
  others: readonly T[],
  describe: (other: T) => string,
): ToolError {
  const likeness = ({ title }: T) => TitleMatch.similarity(title, currentTitle);
  const close = others.filter(({ id, title }) => id !== found.id && TitleMatch.isClose(title, currentTitle));
  const lookalikes = close
    .filter(({ id }, index) => close.findIndex((first) => first.id === id) === index)
    .toSorted((a, b) => likeness(b) - likeness(a))
    .slice(0, MAX_LOOKALIKES)
    .map(describe);
  const sentences = [
    `${noun} ${found.id} is titled ${quoted(found.title)}, not ${quoted(currentTitle)}, so nothing changed.`,
    ...(lookalikes.length > 0
      ? [`Other ${noun}s titled like ${quoted(currentTitle)}: ${lookalikes.join(', ')}.`]
      : []),
    `Confirm with the user which ${noun} they mean, then pass its exact title.`,
  ];
  return new ToolError('target_mismatch', sentences.join(' '));
}
