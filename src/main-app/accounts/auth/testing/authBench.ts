import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient } from '@connectrpc/connect';
import { createConnectTransport } from '@connectrpc/connect-node';
import { createRuntimeDouble } from '../../../../desktop-runtime/double/runtimeDouble.ts';
import { type Clock, realClock } from '../../../../foundation/clock.ts';
import { englishTexts } from '../../../../foundation/messages/testing/englishTexts.ts';
import { type LocalCloud, startLocalCloud } from '../../../../local-cloud/startLocalCloud.ts';
import { readDesktopEnvironment } from '../../../../main-core/environment/desktopEnvironment.ts';
import { createSecretStorage, type SecretStorage } from '../../../../main-core/secrets/secretStorage.ts';
import { AccountMethods } from '../../../../proto/duzaziru/v1/account_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import type { AuthStatus } from '../../../../contracts/host/authStatus.ts';
import { createTelemetry } from '../../../telemetry/telemetry.ts';
import { type AuthServiceOptions, createAuthService } from '../authService.ts';
import type { FetchProfile } from '../profiles/profiles.ts';
import { createSlowKeyring } from './slowKeyring.ts';

export interface StartOptions extends Partial<AuthServiceOptions> {
  env?: Record<string, string>;
  /** Lets storing go wrong. */
  disk?: (secrets: SecretStorage) => Partial<SecretStorage>;
  /** For a user who is away when the keyring asks for its password. */
  whenKeyringAnswered?: Promise<void>;
}

export interface Report {
  level: string;
  fields: Readonly<Record<string, unknown>>;
}

/** A computer with a keyring, a browser and the app, which can be started again and again. */
export async function openBench(options: { secretService?: 'available' | 'missing' } = {}) {
  const cloudTime = { shiftMs: 0 };
  const cloud = await startLocalCloud({
    clock: { ...realClock, now: () => realClock.now() + cloudTime.shiftMs },
  });
  const folder = mkdtempSync(join(tmpdir(), 'auth-'));
  const { secretService = 'available' } = options;
  const { runtime } = createRuntimeDouble({ world: { secretService } });
  const env = {
    TAMB_BACKEND_URL: cloud.addresses.backend,
    TAMB_MIVREN_WEBSITE_URL: cloud.addresses.website,
    TAMB_DEV_LOGIN_KEY: cloud.controlKey,
  };
  const gates = createGates();
  const reports: Report[] = [];
  const user: { email: string | null } = { email: 'ada@example.test' };

  /** Each call is a start of the app. */
  const start = ({ env: moreEnv, disk, whenKeyringAnswered, ...changes }: StartOptions = {}) => {
    const keyring = createSlowKeyring(runtime.secrets, whenKeyringAnswered);
    const stored = createSecretStorage({ dataFolder: folder, secrets: keyring });
    const secrets = { ...stored, ...disk?.(stored) };
    const service = createAuthService({
      environment: readDesktopEnvironment({ ...env, ...moreEnv }, runtime),
      secrets,
      texts: englishTexts,
      telemetry: createTelemetry({
        senders: {
          record() {},
          track() {},
          recordSignIn: (level, fields) => void reports.push({ level, fields }),
          recordSession(level, fields, { onSettled }) {
            reports.push({ level, fields });
            onSettled();
          },
        },
        onRefused(what) {
          throw new Error(`not a field of telemetry: ${what}`);
        },
      }),
      fetch: gates.fetch,
      clock: hasty,
      async openExternal(url) {
        if (user.email !== null) await cloud.control.approveLogin({ url, email: user.email });
      },
      ...changes,
    });
    const published: AuthStatus[] = [];
    service.subscribe((status) => published.push(status));
    return { ...service, secrets, published };
  };

  return {
    cloud,
    folder,
    reports,
    start,
    hold: gates.hold,
    /** Asks the backend who the user is. Without it, nothing goes on behind a test's back. */
    fetchProfile: profileReader(cloud),
    /** What the user does with the login page; null leaves it open. */
    user,
    /** Signs in so that the access token is about to expire afterwards. */
    async signInLongAgo(service: ReturnType<typeof start>, email: string) {
      cloudTime.shiftMs = -3_595_000;
      user.email = email;
      await service.addMivrenAccount();
      cloudTime.shiftMs = 0;
    },
    async close() {
      await cloud.stop();
      rmSync(folder, { recursive: true });
    },
  };
}

export type Bench = Awaited<ReturnType<typeof openBench>>;
export type Started = ReturnType<Bench['start']>;

/** The times between tries pass at once. */
const hasty: Clock = {
  ...realClock,
  schedule: (delayMs, run, options) => realClock.schedule(delayMs > 10_000 ? delayMs : 1, run, options),
};

/** Holds answers back after the cloud has given them. */
function createGates() {
  const held = new Map<
    string,
    { arrived: PromiseWithResolvers<void>; released: PromiseWithResolvers<void> }
  >();
  return {
    hold(path: string) {
      const gate = { arrived: Promise.withResolvers<void>(), released: Promise.withResolvers<void>() };
      held.set(path, gate);
      return { arrived: gate.arrived.promise, release: gate.released.resolve };
    },
    async fetch(input: string | URL | Request, init?: RequestInit) {
      const answer = await fetch(input, init);
      const path = new URL(input instanceof Request ? input.url : input).pathname;
      const gate = held.get(path);
      held.delete(path);
      gate?.arrived.resolve();
      await gate?.released.promise;
      return answer;
    },
  };
}

const profileReader =
  ({ addresses }: LocalCloud): FetchProfile =>
  async (credentials) => {
    const accessToken = await credentials.getAccessToken({ backendUrl: addresses.backend });
    const client = createClient(
      serviceOf('duzaziru.v1.DashboardService', AccountMethods) as unknown as typeof AccountMethods,
      createConnectTransport({ baseUrl: addresses.backend, httpVersion: '1.1' }),
    );
    const me = await client.getMe({}, { headers: { authorization: `Bearer ${accessToken}` } });
    return { displayName: me.firstName, email: me.email };
  };
