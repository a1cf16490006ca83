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
import { type Clock, delayWith } from '../../foundation/clock.ts';
import { raceWithAbort } from '../../foundation/timing/abort.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import type { CrashReportContext, CrashReporter } from '../crashReporter.ts';
import type { OfflineQueue } from './offlineQueue.ts';
import { releaseOf } from './release.ts';
import { type EnvelopeItem, scrubCrashEnvelope, type ScrubMode } from './scrubEnvelope.ts';
import { parseStackFrames, withoutMessage } from './stackFrames.ts';

export interface CrashClientOptions {
  /** The service that takes the reports is below this address. */
  backendUrl: string;
  environment: string;
  facts: Pick<Facts, 'appVersion' | 'arch' | 'platform' | 'isArmTranslated'>;
  fetch: typeof globalThis.fetch;
  queue: OfflineQueue;
  mode: ScrubMode;
  /** Whether anything may leave. Undefined while that can't be told: until then reports wait on disk. */
  mayLeave(): Promise<boolean | undefined>;
  clock: Clock;
}

export interface CrashClient extends CrashReporter {
  client: Client;
  /** Tries again to send what waits. */
  retry(): void;
  /** Sends what can still go within the time. The rest waits on disk. */
  finish(timeoutMs: number): Promise<void>;
}

const REQUEST_MS = 10_000;
/** A fault that repeats says nothing new. */
const MOST_EVENTS_AN_HOUR = 60;

/** Holds the project's public key and number, which make no difference to the service. */
const addressOf = (backendUrl: string) => {
  const url = new URL('/crash-reports/1', backendUrl);
  url.username = 'desktop';
  return url.href;
};

class HostClient extends Client<ClientOptions> {
  // Only subclasses can call the library's own constructor.
  constructor(options: ClientOptions) {
    super(options);
  }

  async eventFromException(...[error, hint]: Parameters<Client['eventFromException']>) {
    return eventFromUnknownInput(this, parseStackFrames, hint?.originalException ?? error, hint);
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

/** Reports failures, and sends the reports as far as the user allows. */
export function createCrashClient(options: CrashClientOptions): CrashClient {
  const { facts, clock } = options;
  const end = new AbortController();
  const underWay = new Set<Promise<unknown>>();
  const client = new HostClient({
    dsn: addressOf(options.backendUrl),
    release: releaseOf(facts.appVersion),
    environment: options.environment,
    integrations: [dedupeIntegration(), linkedErrorsIntegration()],
    stackParser: parseStackFrames,
    maxBreadcrumbs: 0,
    transport: scrubbing(options.mode, underWay, offlineTransport(options, end.signal)),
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
        { originalException: withoutMessage(error) },
        scopeFor({ level: 'error', ...context }),
      ),
    setUser: (user) => void common.setUser(user),
    setTag: (key, value) => void common.setTag(key, value),
    retry: () => void client.getTransport()?.flush(),
    async finish(timeoutMs) {
      const settled = () => Promise.allSettled(underWay);
      await Promise.race([client.flush(timeoutMs).then(settled), delayWith(clock, timeoutMs)]);
      end.abort();
      await settled();
    },
  };
}

type MakeTransport = ClientOptions['transport'];

/** Every report passes through this, even on its way to the queue on disk. */
const scrubbing =
  (mode: ScrubMode, underWay: Set<Promise<unknown>>, make: MakeTransport): MakeTransport =>
  (settings) => {
    const inner = make(settings);
    return {
      flush: inner.flush,
      async send([header, items]) {
        const kept = (items as readonly EnvelopeItem[])
          .map((item) => scrubCrashEnvelope(item, mode))
          .filter((item) => item !== null);
        if (kept.length === 0) return {};
        const { event_id, sent_at } = header as Record<string, unknown>;
        const sent = Promise.resolve(inner.send([{ event_id, sent_at }, kept] as unknown as Envelope));
        underWay.add(sent);
        return sent.finally(() => underWay.delete(sent));
      },
    } satisfies Transport;
  };

function offlineTransport({ fetch, queue, mayLeave }: CrashClientOptions, end: AbortSignal): MakeTransport {
  const online: MakeTransport = (settings) => {
    const transport = createTransport(settings, async ({ body }) => {
      const answer = await fetch((settings as { url?: string }).url ?? '', {
        method: 'POST',
        body: body as BodyInit,
        signal: AbortSignal.any([end, AbortSignal.timeout(REQUEST_MS)]),
      });
      await answer.body?.cancel();
      // Thrown, so that the report waits in the queue.
      if (answer.status >= 500 || answer.status === 429)
        throw new Error(`The service answered ${answer.status}`);
      return { statusCode: answer.status };
    });
    return {
      flush: transport.flush,
      async send(envelope) {
        const answer = await transport.send(envelope);
        await queue.forget(envelope);
        return answer;
      },
    };
  };
  let isRefused = false;
  const make = makeOfflineTransport(online);
  return (settings) =>
    make({
      ...settings,
      createStore: () => queue,
      flushAtStartup: false,
      async shouldSend() {
        const isAllowed = await raceWithAbort('crash-report-consent', end, mayLeave);
        isRefused = isAllowed === false;
        if (isRefused) await queue.purge();
        return isAllowed === true;
      },
      shouldStore: () => !isRefused,
    });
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
