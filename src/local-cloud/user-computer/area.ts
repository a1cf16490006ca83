import { COMPUTER_ID_HEADER, localExecPaths } from '../../contracts/daemon/gatewayConnection.ts';
import { joinByName } from '../../foundation/joinByName.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Turn } from '../scripted-bot/turn.ts';
import { noteFor } from '../serving/desk.ts';
import { answerJson, bearerOf, readRecord, textOf } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { lineOfSocket } from './boxSocket.ts';
import { type ComputerLine, lineTo } from './computer.ts';
import { createComputerCredentials, isRemoved } from './credentials.ts';
import { createPasskeyRelay } from './passkeyRelay.ts';
import { createRequestQueues } from './requestQueue.ts';
import { computerScripts } from './scripts.ts';

/** How Bots use the user's own computer: those on the server by the backend's queue, those in the box by a socket. */
export function userComputerArea(parts: CloudParts): CloudArea {
  const credentials = createComputerCredentials(parts);
  const queues = createRequestQueues(parts, credentials);
  const { paths: gatewayPaths, passkey } = createPasskeyRelay();
  const sockets = new Map<CloudAccount, ComputerLine[]>();
  const socketsOf = (account: CloudAccount) =>
    (sockets.get(account) ?? []).filter(({ machineId }) => !isRemoved(account, machineId));
  const backend = ({ account }: Turn, machineId?: string) => lineTo(queues.linesOf(account), machineId);
  const own = (turn: Turn, machineId?: string) =>
    isOnServer(turn) ? backend(turn, machineId) : lineTo(socketsOf(turn.account), machineId);

  return {
    methods: [queues.methods],
    paths: {
      async '/local-exec/credential'(request, response, note) {
        request.resume();
        const account = await parts.sessions.accountOf(bearerOf(request.headers.authorization));
        noteFor(note, account)();
        if (!account) return answerJson(response, 401, { error: 'Sign in first.' });
        answerJson(response, 200, credentials.issue(account));
      },
      async [localExecPaths.exchange](request, response, note) {
        const account = credentials.accountOf({ credential: textOf((await readRecord(request)).credential) });
        noteFor(note, account)();
        if (!account)
          return answerJson(response, 401, { error: 'The credential is unknown or has expired.' });
        const { gateway: token, port: gatewayPortToken } = account.boxTokens;
        answerJson(response, 200, { baseUrl: parts.gatewayUrl(), token, gatewayPortToken });
      },
    },
    gatewayPaths,
    sockets: {
      [localExecPaths.socket](socket, account, headers) {
        const line = lineOfSocket(socket, textOf(headers[COMPUTER_ID_HEADER]));
        sockets.set(account, [...(sockets.get(account) ?? []), line]);
        const stopListening = account.changes.add(({ kind }) => kind === 'box-away' && socket.terminate());
        socket.once('close', () => {
          stopListening();
          sockets.set(account, sockets.get(account)?.filter((one) => one !== line) ?? []);
        });
      },
    },
    scripts: {
      'Your computer': joinByName('scripts', [computerScripts(parts, { own, backend }), { passkey }]),
    },
  };
}

const isOnServer = ({ account, speaker }: Turn) =>
  account.bots.all().some(({ id, runsOn }) => id === speaker.id && runsOn === 'server');
