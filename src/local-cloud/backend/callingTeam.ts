import type { HandlerContext } from '@connectrpc/connect';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { parseTeamId } from '../../foundation/model/accounts/teamId.ts';
import { type CloudTeam, teamsOf, usualTeamOf } from '../world/teams.ts';
import { callerOf } from './methods.ts';

/** The team that is asked for, else the selected one, else the usual one; undefined when it isn't the caller's. */
export function callingTeamOf(context: HandlerContext, asked?: number): CloudTeam | undefined {
  const account = callerOf(context);
  const wanted = asked ?? parseTeamId(context.requestHeader.get(backendHeaders.teamId) ?? '');
  return wanted === undefined ? usualTeamOf(account) : teamsOf(account).all.find(({ id }) => id === wanted);
}
