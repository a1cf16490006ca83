import { botShareLinkOf } from '../../foundation/model/links/referenceLinks.ts';
import { isShareable } from '../bots/botRecord.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { teamsOf } from '../world/teams.ts';
import { copyToTeam } from './teamDrafts.ts';

const offer = {
  prompt: 'Shall I give your team a copy of me?',
  options: [
    { value: 'copy', label: 'Make a copy for the team' },
    { value: 'no', label: 'Not now' },
  ],
  allowCustom: false,
  multiSelect: false,
};

/** A team's Bot shows its own card. Any other offers the team a copy. */
export const team: Script = async (turn) => {
  const { account, transcript } = turn;
  const bot = account.bots.require(turn.prompt.agentId);
  const teamId = teamsOf(account).all[0]?.id;
  if (bot.team && !bot.memberIds) return turn.say(`Your team finds me here: ${botShareLinkOf(bot.id)}`);
  if (!isShareable(bot) || teamId === undefined)
    return turn.say('Only a Bot on the server can join a team. Ask Juniper.');

  const answering = turn.ask({
    message: { type: 'widget', widget: offer },
    reason: offer.prompt,
    skipped: { widgetSkipped: true },
  });
  const offerEntryId = transcript.record.rows.at(-1)?.entry.id ?? '';
  if ((await answering) !== 'copy') return;
  const copy = copyToTeam(account, bot, { teamId, offerEntryId });
  transcript.update(offerEntryId, {
    respondedValue: `tamb:team-bot-copy:${copy.id}`,
    respondedValueEchoed: false,
  });
  // This entry's id tells the app to take the user to the copy.
  await turn.say('The copy is a draft until you publish it.', { entry: { id: `team-copy:${copy.id}` } });
};
