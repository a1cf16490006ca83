import { release as systemVersion, totalmem } from 'node:os';
import {
  Client,
  type ClientOptions,
  createTransport,
  dedupeIntegration,
  type Envelope,
  eventFromMessage,
  eventFromUnknownInput,
  linkedErrorsIntegration,
  makeOfflineTransport,
  Scope,
  type SeverityLevel,
  type Transport,
} from '@sentry/core';
import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import type { Clock } from '../../foundation/clock.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import type { CrashReportContext, CrashReporter } from '../crashReporter.ts';
import type { OfflineQueue } from './offlineQueue.ts';
import { releaseOf } from './release.ts';
import { type EnvelopeItem, scrubCrashEnvelope, type ScrubMode } from './scrubEnvelope.ts';
import { parseStackFrames } from './stackFrames.ts';

export interface CrashClientOptions {
  /** Below it lies the service that takes the reports. */
  backendUrl: string;
  environment: string;
  facts: Pick<Facts, 'appVersion' | 'arch' | 'platform' | 'isArmTranslated'>;
  fetch: typeof globalThis.fetch;
  queue: OfflineQueue;
  /** What may leave, which can depend on an account that isn't known yet. */
  mode(): Promise<ScrubMode>;
  clock: Clock;
}

export interface CrashClient extends CrashReporter {
  client: Client;
}

const REQUEST_MS = 10_000;
/** A fault that repeats says nothing new. */
const MOST_EVENTS_AN_HOUR = 60;

/** The project's public key and number, which the service doesn't tell apart. */
const addressOf = (backendUrl: string) => {
  const url = new URL('/crash-reports/1', backendUrl);
  url.username = 'desktop';
  return url.href;
};

class HostClient extends Client<ClientOptions> {
  // The library leaves its constructor to those who build upon it.
  // oxlint-disable-next-line no-useless-constructor
  constructor(options: ClientOptions) {
    super(options);
  }

  async eventFromException(...[error, hint]: Parameters<Client['eventFromException']>) {
    return eventFromUnknownInput(this, parseStackFrames, error, hint);
  }

  async eventFromMessage(...[message, level, hint]: Parameters<Client['eventFromMessage']>) {
    return eventFromMessage(parseStackFrames, message, level, hint, true);
  }
}

const levels: Record<NonNullable<CrashReportContext['level']>, SeverityLevel> = {
  debug: 'debug',
  info: 'info',
  warn: 'warning',
  error: 'error',
  fatal: 'fatal',
};

/** Makes reports of failures, and takes them out of the computer as far as the user allows. */
export function createCrashClient(options: CrashClientOptions): CrashClient {
  const { facts, clock } = options;
  const client = new HostClient({
    dsn: addressOf(options.backendUrl),
    release: releaseOf(facts.appVersion),
    environment: options.environment,
    integrations: [dedupeIntegration(), linkedErrorsIntegration()],
    stackParser: parseStackFrames,
    maxBreadcrumbs: 0,
    transport: scrubbing(options.mode, offlineTransport(options)),
    beforeSend: hourlyLimit(clock),
  });
  client.init();

  const common = new Scope();
  common.setTag('app_flavor', facts.isArmTranslated ? `${facts.arch}-rosetta` : facts.arch);
  common.setContext('app', { app_version: facts.appVersion, app_arch: facts.arch });
  common.setContext('os', { name: facts.platform, version: systemVersion() });
  common.setContext('device', { arch: facts.arch, memory_size: totalmem() });
  common.setContext('node', { name: 'node', version: process.version });
  const scopeFor = ({ level, tags, attachments = [] }: CrashReportContext) => {
    const scope = common.clone();
    if (level) scope.setLevel(levels[level]);
    if (tags) scope.setTags({ ...tags });
    for (const attachment of attachments) scope.addAttachment({ ...attachment, contentType: 'text/plain' });
    return scope;
  };

  return {
    client,
    captureMessage: (message, context = {}) =>
      void client.captureMessage(message, levels[context.level ?? 'warn'], {}, scopeFor(context)),
    captureException: (error, context = {}) =>
      void client.captureException(
        error,
        { originalException: error },
        scopeFor({ level: 'error', ...context }),
      ),
    setUser: (user) => void common.setUser(user),
    setTag: (key, value) => void common.setTag(key, value),
  };
}

type MakeTransport = ClientOptions['transport'];

/** Nothing gets past this, also not to the queue on disk. */
const scrubbing =
  (mode: CrashClientOptions['mode'], make: MakeTransport): MakeTransport =>
  (settings) => {
    const inner = make(settings);
    return {
      flush: inner.flush,
      async send([header, items]) {
        const holds = await mode();
        const kept = (items as readonly EnvelopeItem[])
          .map((item) => scrubCrashEnvelope(item, holds))
          .filter((item) => item !== null);
        if (kept.length === 0) return {};
        const { event_id, sent_at } = header as Record<string, unknown>;
        return inner.send([{ event_id, sent_at }, kept] as unknown as Envelope);
      },
    } satisfies Transport;
  };

function offlineTransport({ fetch, queue }: CrashClientOptions): MakeTransport {
  const online: MakeTransport = (settings) =>
    createTransport(settings, async ({ body }) => {
      const answer = await fetch((settings as { url?: string }).url ?? '', {
        method: 'POST',
        body: body as BodyInit,
        signal: AbortSignal.timeout(REQUEST_MS),
      });
      await answer.body?.cancel();
      // Thrown, so that the report waits in the queue.
      if (answer.status >= 500) throw new Error(`The service answered ${answer.status}`);
      return {
        statusCode: answer.status,
        headers: {
          'retry-after': answer.headers.get('retry-after'),
          'x-sentry-rate-limits': answer.headers.get('x-sentry-rate-limits'),
        },
      };
    });
  const make = makeOfflineTransport(online);
  return (settings) => make({ ...settings, createStore: () => queue, flushAtStartup: false });
}

function hourlyLimit(clock: Clock): NonNullable<ClientOptions['beforeSend']> {
  let hour = 0;
  let count = 0;
  return (event) => {
    const now = Math.floor(clock.monotonicNow() / HOUR_MS);
    if (now !== hour) [hour, count] = [now, 0];
    return ++count > MOST_EVENTS_AN_HOUR ? null : event;
  };
}
