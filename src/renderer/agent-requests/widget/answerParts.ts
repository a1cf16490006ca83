import { answerPartsOf, type Widget, type WidgetOption } from '../../client/entries/widgetState.ts';

export type AnswerPart =
  { kind: 'option'; option: WidgetOption; index: number } | { kind: 'raw'; text: string };

/** A part takes one line of the answer. */
const normalised = (value: string) => value.replace(/\s+/g, ' ').trim();

/** Several choices in the order of the options, and the user's own words last. */
export const encodeWidgetChoices = (
  { options }: Widget,
  selected: readonly string[],
  ownWords: string,
): string =>
  [...options.map(({ value }) => value).filter((value) => selected.includes(value)), ownWords]
    .map(normalised)
    .filter(Boolean)
    .join('\n');

export function decodeWidgetAnswer({ options, multiSelect }: Widget, answer: string): AnswerPart[] {
  const all = options.map((option, index) => ({ kind: 'option', option, index }) as const);
  if (!multiSelect)
    return [all.find(({ option }) => option.value === answer) ?? { kind: 'raw', text: answer }];
  const parts = answerPartsOf(answer);
  const chosen = all.filter(({ option }) =>
    parts.some((part) => normalised(part) === normalised(option.value)),
  );
  const rest = parts.filter(
    (part) => !chosen.some(({ option }) => normalised(part) === normalised(option.value)),
  );
  return rest.length > 0 ? [...chosen, { kind: 'raw', text: rest.join('\n') }] : chosen;
}

/** A to Z, then numbers. */
export const keyLabelOf = (index: number): string =>
  index < 26 ? String.fromCodePoint(65 + index) : String(index + 1);

export const CHOOSE_MAIN_AGENT = 'tamb:choose-main-agent';

/** Id of the team's copy that an offer led to. The backend puts it in the place of the answer. */
export const teamBotCopyIdOf = (answer: unknown): string | undefined =>
  typeof answer === 'string' ? /^tamb:team-bot-copy:(.+)$/.exec(answer)?.[1] : undefined;

/** The Bot that an answer has started, if it started one. */
export const freshTeamBotIdOf = (answer: unknown): string | undefined =>
  typeof answer === 'string' ? /^tamb:fresh-team-bot:(.+)$/.exec(answer)?.[1] : undefined;
