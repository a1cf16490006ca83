import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

const MARKER = '__tambLocalNetworkPolyfill';
const LOCAL_NETWORK = ['local-network-access', 'local-network'];

/** Only what the page is told changes. What it can reach is decided at the gate. */
export function grantLocalNetwork(): void {
  const { permissions } = navigator;
  if (MARKER in permissions) return;
  const query = permissions.query.bind(permissions);
  Object.defineProperty(permissions, MARKER, { value: true });
  permissions.query = async (asked) =>
    LOCAL_NETWORK.includes(asked?.name)
      ? Object.assign(new EventTarget(), { name: asked.name, state: 'granted' as const, onchange: null })
      : query(asked);
}

/** Nobody sees a guest's questions, so each gets the answer that changes nothing. */
export function stubDialogs(): void {
  Object.assign(window, { alert() {}, confirm: () => false, prompt: () => null });
}

const STALL_MS = 60_000;

/** A passkey call that no authenticator answers would leave the page waiting for good. */
export function watchWebAuthn(report: (method: string, waitedMs: number) => void): void {
  const { credentials } = navigator;
  if (!credentials?.create || !credentials.get) return;
  const stalling = createDelayPolicy({ name: 'guest-webauthn-stall', delayMs: STALL_MS });

  const watched =
    <Options extends object>(method: string, own: (options?: Options) => Promise<Credential | null>) =>
    (options?: Options) => {
      const call = Promise.try(() => own.call(credentials, options));
      // A request that only offers passkeys in a field's list is meant to wait.
      if (options && 'mediation' in options && options.mediation === 'conditional') return call;
      const startedAt = performance.now();
      const stalled = Promise.withResolvers<never>();
      const timer = stalling.arm(() => {
        stalled.reject(new DOMException('No authenticator has answered.', 'NotAllowedError'));
        report(method, Math.round(performance.now() - startedAt));
      });
      return Promise.race([call, stalled.promise]).finally(() => timer.dispose());
    };
  credentials.create = watched('create', credentials.create);
  credentials.get = watched('get', credentials.get);
}
