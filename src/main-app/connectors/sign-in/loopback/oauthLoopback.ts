import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { finished } from 'node:stream';
import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { loopbackAddressIn } from '../../../../foundation/mcp/signInRelay.ts';
import { TAMB_OPEN_DEEP_LINK_URL } from '../../../../foundation/deeplink/appLinks.ts';
import { slackThreadUrl } from '../../../../foundation/model/connectors/slackThread.ts';
import { comesFromSameUser } from '../../../../foundation/network/sameUser.ts';
import { createDebouncePolicy } from '../../../../foundation/timing/debounce.ts';
import { isLoopbackHostname } from '../../../../foundation/validate/webUrl.ts';
import { answerOf, type LoopbackOutcome } from './callbackAnswers.ts';
import { callbackPageHeaders, type PageLink, renderOAuthCallbackPage } from './callbackPage.ts';
import { CALLBACK_PATH, CALLBACK_PORTS, createHeldPort, type PortFailure } from './heldPort.ts';
import { messages } from './messages.ts';
import { createPendingSignIns, type LoopbackSignIn, type PendingLoopbackAuth } from './pendingSignIns.ts';
import { createLoopbackCompletion } from './completeLoopbackAuth.ts';
import { reportMcpFailure } from '../../reportMcpFailure.ts';
import type { HostCore } from '../../../../main-core/hostCore.ts';

export type LoopbackHost = 'localhost' | '127.0.0.1';

/** Keeps a port for a sign-in that the backend is being asked for. */
export interface Reservation extends Handle {
  redirectUriOn(host: LoopbackHost): string;
  /** Set when no port is free, which matters only if the browser has to come back. */
  refusal?: string;
  /** Set when another program has the usual port. */
  portConflictDetail?: string;
}

/** The address on this computer to which browsers return from a sign-in. It exists only while somebody signs in. */
export interface OAuthLoopback {
  reserve(): Promise<Reservation>;
  /** `ignored`: the browser won't come back to this app, and the backend hears of the end by itself. */
  registerPendingAuthFromUrl(signIn: LoopbackSignIn): 'listening' | 'ignored' | 'port-unavailable';
  /** A browser that returns from that sign-in later is told that it has expired. */
  drop(stateId: string): void;
  dispose(): void;
}

/** Long enough for a page that is reloaded, or for a browser that comes back from a cancelled sign-in. */
const LINGER_MS = 60_000;

export function createTambMcpOAuthLoopback(deps: {
  texts: HostCore['texts'];
  clock: Clock;
  /** Whether the browser can lead back to the app. */
  hasHandlerFor(url: string): Promise<boolean>;
  openOutside(url: string): Promise<void>;
  ports?: readonly number[] | undefined;
  /** The address that sends browsers on to this computer. */
  relayRedirectUri(): string;
  /** The arm of an experiment: only "on" tells users the address at which an admin can approve the app. */
  adminApprovalHelpArm?(stateId: string): string | undefined;
  /** Whether the subtype of a provider's error counts more than the error itself. */
  classifyByErrorSubtype(): boolean;
}): OAuthLoopback {
  const { texts, clock, ports = CALLBACK_PORTS } = deps;
  const [usualPort = 0] = ports;
  let reservations = 0;

  const heldPort = createHeldPort((request, response) => {
    answer(request, response).catch((error: unknown) => {
      reportMcpFailure('loopback-catch', error);
      response.destroy();
    });
  }, ports);
  const releaseIfIdle = createDebouncePolicy({
    name: 'mcp-oauth-loopback-linger',
    delayMs: LINGER_MS,
    clock,
  }).wrap(() => {
    if (pending.isEmpty() && reservations === 0) heldPort.release();
  });
  const pending = createPendingSignIns(clock, releaseIfIdle);
  const takeCallback = createLoopbackCompletion({ ...deps, pending });

  const returnLinkOf = async (signIn: PendingLoopbackAuth | undefined): Promise<PageLink | undefined> => {
    if (signIn?.slackThread)
      return { url: slackThreadUrl(signIn.slackThread), label: texts.say(messages.returnToSlackLabel) };
    return (await deps.hasHandlerFor(TAMB_OPEN_DEEP_LINK_URL))
      ? { url: TAMB_OPEN_DEEP_LINK_URL, label: texts.say(messages.returnLabel) }
      : undefined;
  };

  /** The browser has left before it got the page that was to lead it on. */
  const goOnWithoutPage = async (stateId: string, outcome: LoopbackOutcome): Promise<void> => {
    if (outcome.kind === 'completed' && outcome.continueUrl) await deps.openOutside(outcome.continueUrl);
    const signIn = pending.get(stateId);
    if (outcome.kind !== 'step_up' || !signIn || signIn.isCompleting) return;
    console.warn(
      '[tamb:mcp] loopback OAuth could not send the browser through Microsoft’s sign-in check; failing the sign-in',
    );
    pending.drop(stateId);
    signIn.owner.onAuthRejected(stateId, { failureDetail: outcome.detail });
  };

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = callbackUrlOf(request, heldPort.current());
    if (!url) return refuse(response, 400, 'Bad request.');
    if (request.method !== 'GET' || url.pathname !== CALLBACK_PATH)
      return refuse(response, 404, 'Not found.');
    // Everybody on this computer can reach the port.
    if (!(await comesFromSameUser(request.socket)))
      return refuse(response, 403, 'This sign-in belongs to another user of this computer.');

    const stateId = url.searchParams.get('state') ?? '';
    const signIn = pending.get(stateId);
    const returnLink = await returnLinkOf(signIn);
    const outcome = await takeCallback(url.searchParams);
    finished(response, (lost) => {
      if (lost) goOnWithoutPage(stateId, outcome).catch((error) => reportMcpFailure('loopback-catch', error));
    });
    const { status, page } = answerOf(outcome, {
      texts,
      serverName: signIn?.serverName ?? '',
      returnLink,
    });
    const nonce = randomBytes(16).toString('base64');
    const body = renderOAuthCallbackPage(page, { locale: texts.locale, nonce });
    const length = { 'content-length': Buffer.byteLength(body), connection: 'close' };
    response.writeHead(status, { ...callbackPageHeaders(nonce), ...length }).end(body);
  }

  return {
    async reserve() {
      reservations++;
      const held = await heldPort.hold();
      const port = 'port' in held ? held.port : usualPort;
      let isReleased = false;
      return {
        redirectUriOn: (host) => `http://${host}:${port}${CALLBACK_PATH}`,
        ...('failure' in held && {
          refusal: texts.forPages.say(portTexts[held.failure], { port: String(usualPort) }),
        }),
        ...(port !== usualPort && {
          portConflictDetail: texts.forPages.say(messages.portMoved, {
            port: String(usualPort),
            used: String(port),
          }),
        }),
        dispose() {
          if (isReleased) return;
          isReleased = true;
          reservations--;
          releaseIfIdle();
        },
      };
    },
    registerPendingAuthFromUrl(signIn) {
      const expected = expectedCallbackOf(signIn.authorizationUrl, deps.relayRedirectUri());
      if (!expected || !ports.includes(expected.port)) return 'ignored';
      // Another program would get the code.
      if (expected.port !== heldPort.current()) return 'port-unavailable';
      pending.add(expected.stateId, signIn);
      return 'listening';
    },
    drop: pending.drop,
    dispose() {
      pending.dropAll();
      releaseIfIdle.dispose();
      heldPort.release();
    },
  };
}

const portTexts: Record<PortFailure, (typeof messages)['portInUse']> = {
  'in-use': messages.portInUse,
  refused: messages.portRefused,
  other: messages.portFailed,
};

function expectedCallbackOf(
  authorizationUrl: string,
  relayRedirectUri: string,
): { stateId: string; port: number } | null {
  const params = URL.parse(authorizationUrl)?.searchParams;
  const stateId = params?.get('state') ?? '';
  const named = params?.get('redirect_uri') ?? '';
  const redirect = named === relayRedirectUri ? loopbackAddressIn(stateId) : URL.parse(named);
  if (!redirect || !stateId || redirect.protocol !== 'http:' || redirect.pathname !== CALLBACK_PATH)
    return null;
  return isLoopbackHostname(redirect.hostname) ? { stateId, port: Number(redirect.port) } : null;
}

/** Null for a call that wasn't meant for this address, such as one from a page under a rebound DNS name. */
function callbackUrlOf({ url = '', headers }: IncomingMessage, port: number | null): URL | null {
  const base = URL.parse(`http://${headers.host}`);
  if (!base || !isLoopbackHostname(base.hostname) || Number(base.port) !== port) return null;
  const parsed = url.startsWith('/') ? URL.parse(url, base.origin) : null;
  return parsed?.origin === base.origin ? parsed : null;
}

const refuse = (response: ServerResponse, status: number, text: string): void =>
  void response.writeHead(status, { 'content-type': 'text/plain', connection: 'close' }).end(text);
