import { once } from 'node:events';
import { get, type IncomingMessage } from 'node:http';
import { isIP } from 'node:net';
import { connect as connectSecurely } from 'node:tls';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { bareHostOf, portOf } from '../../foundation/network/hosts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { TunnelEnd } from './tunnelEnd.ts';
import type { Tunnels } from './tunnels.ts';

const FETCH_TIMEOUT_MS = 20_000;
/** The claim that goes with a prompt may arrive after it. */
const CLAIM_WAIT_MS = 1000;

const REFUSALS = new Map([
  ['forbidden', 'that is a reserved address, which your computer never opens to me'],
  ['not_allowlisted', 'that is a private address, which your organization hasn’t allowed'],
  ['policy_pending', 'your computer doesn’t know yet which private addresses are allowed'],
  ['unlisted', 'it isn’t on your organization’s list'],
  ['unresolvable', 'your computer can’t find that host'],
  ['unreachable', 'your computer can’t connect to it'],
]);

/** `fetch example.com`: the Bot gets a page by way of the user's computer. */
export const fetchScript =
  (tunnels: Tunnels): Script =>
  async (turn) => {
    const address = turn.rest.trim();
    const url = URL.parse(/^https?:\/\//i.test(address) ? address : `http://${address}`);
    if (!url) return turn.say('Tell me what to get through your computer, such as `fetch example.com`.');
    const tunnel = tunnels.of(turn.account);
    if (tunnel.route() !== 'tunnel') await turn.wait(CLAIM_WAIT_MS);
    if (tunnel.route() === 'own')
      return turn.say('My traffic doesn’t go through your computer. You can turn that on in the settings.');
    if (tunnel.route() === 'awaited')
      return turn.say('My traffic goes through your computer, which is offline.');
    const outcome = await getThrough(tunnel, url).then(
      ({ status, bytes }) => `Through your computer, \`${url.host}\` answered ${status} with ${bytes} bytes.`,
      (error: unknown) =>
        `I didn’t reach \`${url.host}\`: ${REFUSALS.get(errorMessage(error)) ?? errorMessage(error)}.`,
    );
    await turn.say(outcome);
  };

async function getThrough(
  tunnel: TunnelEnd,
  url: URL,
): Promise<{ status: number | undefined; bytes: number }> {
  const host = bareHostOf(url);
  const stream = tunnel.open(host, portOf(url));
  const connection =
    url.protocol === 'https:'
      ? connectSecurely({ socket: stream, host, servername: isIP(host) ? '' : host })
      : stream;
  const request = get({
    path: url.pathname + url.search,
    headers: { host: url.host },
    createConnection: () => connection,
    signal: AbortSignal.timeout(FETCH_TIMEOUT_MS),
  });
  // Once the answer has begun, the answer itself reports a failure.
  request.on('error', () => {});
  const [response] = (await once(request, 'response')) as [IncomingMessage];
  let bytes = 0;
  for await (const chunk of response as AsyncIterable<Buffer>) bytes += chunk.length;
  return { status: response.statusCode, bytes };
}
