import { once } from 'node:events';
import { createServer } from 'node:http';
import { connectNodeAdapter } from '@connectrpc/connect-node';
import { WebSocketServer } from 'ws';
import { COMPUTER_ID_HEADER, localExecPaths } from '../../contracts/daemon/gatewayConnection.ts';
import { realClock as clock } from '../../foundation/clock.ts';
import { answerJson, listenOnLoopback, textOf } from '../../local-cloud/serving/loopback.ts';
import { lineOfSocket } from '../../local-cloud/user-computer/boxSocket.ts';
import { type ComputerHabits, type ComputerLine, lineTo } from '../../local-cloud/user-computer/computer.ts';
import { createComputerCredentials } from '../../local-cloud/user-computer/credentials.ts';
import { createRequestQueues } from '../../local-cloud/user-computer/requestQueue.ts';
import { openAccounts } from '../../local-cloud/world/accounts.ts';
import { openSavedState } from '../../local-cloud/world/savedState.ts';

/** The local cloud's ends of the daemon's two transports. Port and credentials are kept in the folder. */
export async function startRigCloud(folder: string, computer: ComputerHabits) {
  const state = openSavedState({ folder, clock });
  const accounts = openAccounts({ state, clock, setUp() {} });
  const account = accounts.ofEmail('ada@example.test');
  const credentials = createComputerCredentials({ accounts, clock });
  const habits = { echoesAfterReply: false, newAccounts: {}, computer };
  const queues = createRequestQueues({ clock, habits }, credentials);
  const serveMethods = connectNodeAdapter({
    routes: (router) => queues.methods.forEach(({ method, answer }) => router.rpc(method, answer)),
  });
  const server = createServer((request, response) =>
    request.url === localExecPaths.exchange
      ? answerJson(response, 200, { baseUrl: backendUrl })
      : serveMethods(request, response),
  );
  const backendUrl: string = await listenOnLoopback(
    server,
    state.keep('port', () => ({})),
  );
  const sockets = new WebSocketServer({ server, maxPayload: 0 });
  let boxLine: ComputerLine | undefined;
  sockets.on('connection', (socket, { headers }) => {
    boxLine = lineOfSocket(socket, textOf(headers[COMPUTER_ID_HEADER]));
  });

  return {
    backendUrl,
    issueCredential: (machineId: string) => credentials.issue(account, machineId),
    backendLine: () => lineTo(queues.linesOf(account), 'm'),
    boxLine: () => boxLine,
    cutConnections: () => server.closeAllConnections(),
    async stop() {
      server.close().closeAllConnections();
      for (const socket of sockets.clients) socket.terminate();
      await once(server, 'close');
      state.save();
    },
  };
}
