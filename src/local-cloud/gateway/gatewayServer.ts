import {
  boxAsleepStatus,
  echoChannel,
  gatewayHeaders,
  gatewayPaths,
  type GatewayRefusal,
} from '../../contracts/coordinator/gatewayWire.ts';
import type { Boxes } from '../box/boxes.ts';
import type { Conversations } from '../conversations/conversations.ts';
import { callNameOf, type CallHandler, type NoteCall, noteFor } from '../serving/desk.ts';
import { answerJson, bearerOf, readRecord, type Request, type Response } from '../serving/loopback.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import type { CommandCall, GatewayCommands } from './command.ts';
import type { GatewayEvents } from './gatewayEvents.ts';
import { refuseServerBots } from './serverBots.ts';

/** What the gateway serves beside the commands and the event stream, by path. */
export type GatewayPaths = Record<
  string,
  (call: { account: CloudAccount; body: Record<string, unknown>; response: Response }) => void
>;

export function createGatewayHandler(deps: {
  paths: GatewayPaths;
  commands: GatewayCommands;
  accounts: Accounts;
  conversations: Conversations;
  boxes: Boxes;
  events: GatewayEvents;
  /** Called for each command that nothing here answers. */
  unserved: (call: string) => void;
}): CallHandler {
  const { commands, accounts, conversations, boxes, events } = deps;

  const callerOf = ({ headers }: Request) => {
    const account = accounts.ofGatewayToken(bearerOf(headers.authorization));
    return account?.boxTokens.port === headers[gatewayHeaders.portToken] ? account : undefined;
  };

  const runCommand = async (account: CloudAccount, request: Request, response: Response, note: NoteCall) => {
    const name = callNameOf(request.url ?? '/');
    const args = await readRecord(request);
    const command = Object.hasOwn(commands, name) ? commands[name] : undefined;
    note({ body: args, ...(!command && { isUnserved: true }) });
    if (!command) {
      deps.unserved(name);
      return refuse(response, 400, { error: `The local cloud doesn't serve ${name} yet.` });
    }
    try {
      const call: CommandCall = {
        account,
        conversation: conversations.of(account),
        args,
        run: events.run(),
        afterReply: (run) => response.once('close', run),
      };
      refuseServerBots(name, call);
      answerJson(response, 200, await command(call));
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
      const { message, failureCode } = error;
      refuse(response, 400, { error: message, ...(failureCode && { failureCode }) });
    }
  };

  return async (request, response, noteCall) => {
    const path = request.url?.split('?', 1)[0] ?? '';
    const account = callerOf(request);
    const note = noteFor(noteCall, account);
    const isCommand = path.startsWith(`${gatewayPaths.commands}/`);
    if (!account || boxes.isAsleep(account)) {
      note({ body: await readRecord(request) });
      return account
        ? refuse(response, boxAsleepStatus, { error: 'The box is asleep.' })
        : refuse(response, 401, { error: 'The gateway token or the port token is wrong.' });
    }
    if (boxes.isAway(account)) {
      note({ body: await readRecord(request) });
      return refuse(response, 503, { error: 'The box is being rebuilt.' });
    }
    if (isCommand) return runCommand(account, request, response, note);
    const body = await readRecord(request);
    note({ body });
    if (Object.hasOwn(deps.paths, path)) return deps.paths[path]?.({ account, body, response });
    if (path === gatewayPaths.health) return answerJson(response, 200, { ok: true });
    if (path === gatewayPaths.events) return events.open(account, response);
    if (path !== gatewayPaths.echo) return refuse(response, 404, { error: `There is nothing at ${path}.` });
    events.send({ channel: echoChannel, payload: { id: body.id } }, account);
    answerJson(response, 200, null);
  };
}

const refuse = (response: Response, status: number, refusal: GatewayRefusal) =>
  answerJson(response, status, refusal);
