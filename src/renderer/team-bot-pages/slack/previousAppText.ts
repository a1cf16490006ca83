import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { SlackAppNotice } from '../../client/slack-app/slackAppFlow.ts';
import { text } from './messages.ts';

/** What has become of an app that was removed, or left behind by a move. */
export function previousAppText(
  { say, locale }: Pick<Texts, 'say' | 'locale'>,
  notice: SlackAppNotice,
  agentName: string,
): string {
  if (notice.kind === 'forgotten') return forgottenText(say, notice.workspaceName);
  const { workspaceName, forgotten } = notice.previousApp;
  const left = forgotten
    ? forgottenText(say, workspaceName)
    : workspaceName && say(text.movedFrom, { previousName: workspaceName });
  return joinPhrasePieces(locale, [left, say(text.movedTo, { agentName })]);
}

const forgottenText = (say: Texts['say'], previousName: string | null) =>
  previousName === null ? say(text.forgottenSomewhere) : say(text.forgotten, { previousName });
