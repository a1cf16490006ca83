import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { ConfirmSpec } from '../../../platform/app-kit/dialog/ask.ts';
import { text as shared } from '../messages.ts';
import { text } from './messages.ts';

type Named = readonly { name: string }[];

export const namesOf = ({ locale }: Texts, agents: Named): string =>
  new Intl.ListFormat(locale).format(agents.map(({ name }) => name));

/** `isHostUpdate`: it updates the machine that holds the Bots, and not their software alone. */
export function stopAndUpdateConfirmation(
  texts: Texts,
  workingAgents: Named,
  isHostUpdate: boolean,
): ConfirmSpec {
  const { say } = texts;
  const names = namesOf(texts, workingAgents);
  const count = workingAgents.length;
  return {
    title: count === 1 ? say(text.stopOne, { name: names }) : say(text.stopMany, { count }),
    description: say(isHostUpdate ? text.stopHostDetail : text.stopDetail, { count, names }),
    confirmLabel: say(text.stopAndUpdate),
    pendingLabel: say(text.stopping),
    cancelLabel: say(shared.cancel),
    destructive: true,
  };
}

export function resetComputerConfirmation({ say, locale }: Texts, workingAgentCount: number): ConfirmSpec {
  const working = say(workingAgentCount === 0 ? text.noneWorking : text.someWorking, {
    count: workingAgentCount,
  });
  return {
    title: say(text.resetTitle),
    description: joinPhrasePieces(locale, [say(text.resetDetail), working]),
    warning: say(text.resetWarning),
    confirmLabel: say(text.resetConfirm),
    pendingLabel: say(text.resetting),
    cancelLabel: say(shared.cancel),
    destructive: true,
    size: 'md',
    initialFocus: 'cancel',
  };
}
