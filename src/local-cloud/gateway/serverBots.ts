import { declarationOf } from '../../contracts/coordinator/methodTable.ts';
import { Refused } from '../world/refused.ts';
import { type CommandCall, chatOf } from './command.ts';

/** For a Bot of the backend, a box keeps only a row in the roster, files and a computer. It answers nothing else. */
function isBoxAskedFor(method: string): boolean {
  const { servedBy, boxStandsIn } = declarationOf(method) ?? {};
  return servedBy === 'box' || boxStandsIn === true;
}

/** Both halves of this cloud share one world, so without this an app that asks the wrong one would never know. */
export function refuseServerBots(name: string, call: CommandCall): void {
  const bot = call.account.bots.find(chatOf(call).agentId);
  if (bot?.runsOn === 'server' && !isBoxAskedFor(name))
    throw new Refused('conflict', `${bot.name} lives on the server, not in this box.`, 'agent/server-hosted');
}
