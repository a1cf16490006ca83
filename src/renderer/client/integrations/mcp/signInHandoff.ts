import type { AdminBlock } from '../../../../foundation/mcp/adminBlock.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { nonEmptyText, number, text } from '../../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { type ConnectorIdentity, connectorKeyOf } from './connectorKeys.ts';

const TIMEOUT_MS = 2 * 60_000;

/** `interrupted`: the app ended meanwhile, and nobody is there any more for the browser to come back to. */
export type HandoffStatus = 'waiting' | 'timedOut' | 'failed' | 'openFailed' | 'interrupted';

interface SignInFailure {
  failureDetail?: string | undefined;
  adminBlock?: AdminBlock | undefined;
}

/** A sign-in that goes on in the browser, as cards show it. */
export interface SignInHandoffEntry {
  key: string;
  displayName: string;
  authorizationUrl: string;
  status: HandoffStatus;
  failureDetail?: string;
  adminBlock?: AdminBlock;
  portConflictDetail?: string;
  /** It takes long, and its page is still good. */
  stillSigningIn?: true;
  microsoftAccountType?: MicrosoftAccountType;
}

type MicrosoftAccountType = NonNullable<ArgsOf<'authenticateMcpServer'>['microsoftAccountType']>;

export interface HandoffRequest {
  connector: ConnectorIdentity;
  displayName: string;
  authorizationUrl: string;
  authorizationUrlLifetimeMs: number;
  /** It is waited for as long as its address is good. */
  waitsLong?: boolean;
  portConflictDetail?: string | undefined;
  microsoftAccountType?: MicrosoftAccountType | undefined;
  /** The old sign-in stays good, so a connected row says nothing about this one. */
  rowStaysConnected?: boolean;
  /** Nothing tells how it ended: the user's return does. */
  settlesOnReturn?: boolean;
}

/** Enough of a sign-in under way to go on with it in another page, or to say that it can't go on. */
export const keptSignIn = rpcObject({
  key: nonEmptyText,
  displayName: text,
  authorizationUrl: nonEmptyText,
  urlExpiresAtMs: number,
});
export type KeptSignIn = Checked<typeof keptSignIn>;

export type OpenUrl = (page: { url: string }) => Promise<unknown>;

export interface FailedIdentity extends ConnectorIdentity, SignInFailure {}

interface Entry extends Omit<HandoffRequest, 'connector' | 'authorizationUrlLifetimeMs'>, SignInFailure {
  key: string;
  urlExpiresAtMs: number;
  /** Its page works once only. */
  reauthorizesOnReopen: boolean;
  status: HandoffStatus;
  stillSigningIn: boolean;
  /** Came after the entry had timed out; shown when the user comes back. */
  outcomeAfterTimeout: SignInFailure | null;
  hasReturned: boolean;
  timeout: Handle | null;
  openAttempt: number;
  /** The list had refused this one before the sign-in began, and says so until it is read again. */
  ignoresListedRefusal: boolean;
}

/** Such a page was ordered from the service beforehand, and most give it out only once. */
const opensOnce = (authorizationUrl: string): boolean =>
  URL.parse(authorizationUrl)?.searchParams.has('request_uri') === true;

const isOpen = ({ status }: Entry) => status === 'waiting' || status === 'openFailed';

/** Follows each connector's sign-in from the moment at which its page is opened in the browser. */
export class ConnectorOAuthHandoff {
  readonly snapshot = createCell<ReadonlyMap<string, SignInHandoffEntry>>(new Map(), {
    name: 'connector-sign-ins',
  });
  readonly #entries = new Map<string, Entry>();
  readonly #openUrl: OpenUrl;
  readonly #clock: Clock;
  readonly #timeoutMs: number;
  #listedRefusalKeys: ReadonlySet<string> = new Set();
  #epoch = 0;

  constructor({
    openUrl,
    clock,
    timeoutMs = TIMEOUT_MS,
  }: { openUrl: OpenUrl; clock: Clock; timeoutMs?: number }) {
    this.#openUrl = openUrl;
    this.#clock = clock;
    this.#timeoutMs = timeoutMs;
  }

  begin({ connector, authorizationUrlLifetimeMs, ...request }: HandoffRequest): void {
    const key = connectorKeyOf(connector);
    if (!key) return void this.#tryToOpen(request.authorizationUrl);
    this.#entries.get(key)?.timeout?.dispose();
    const entry = this.#add({
      ...request,
      key,
      urlExpiresAtMs: this.#clock.now() + authorizationUrlLifetimeMs,
    });
    this.#arm(entry);
    this.#open(entry);
    this.#emit();
  }

  /** Those that another page can take up. The others end without the browser's return. */
  kept(): KeptSignIn[] {
    return [...this.#entries.values()]
      .filter(({ status, rowStaysConnected, settlesOnReturn }) => {
        const isUnderWay = status === 'waiting' || status === 'timedOut';
        return isUnderWay && !rowStaysConnected && !settlesOnReturn;
      })
      .map(({ key, displayName, authorizationUrl, urlExpiresAtMs }) => ({
        key,
        displayName,
        authorizationUrl,
        urlExpiresAtMs,
      }));
  }

  /** The newer of two for the same account counts. */
  takeUp(signIn: KeptSignIn, { isPending }: { isPending: boolean }): void {
    const known = this.#entries.get(signIn.key);
    if (known && known.urlExpiresAtMs >= signIn.urlExpiresAtMs) return;
    known?.timeout?.dispose();
    const entry = this.#add(signIn);
    if (isPending) this.#arm(entry);
    else entry.status = 'interrupted';
    this.#emit();
  }

  /** Asks first, unless the user is only trying again. */
  async beginWithConsent(
    request: HandoffRequest,
    confirm: (displayName: string) => Promise<boolean>,
  ): Promise<'opened' | 'declined'> {
    const known = this.#entries.get(connectorKeyOf(request.connector));
    const isRetry =
      known && (known.status !== 'waiting' || known.reauthorizesOnReopen || known.stillSigningIn);
    if (!isRetry) {
      const epoch = this.#epoch;
      if (!(await confirm(request.displayName)) || epoch !== this.#epoch) return 'declined';
    }
    this.begin(request);
    return 'opened';
  }

  /** Opens the same page again, or starts over where it is no longer good. */
  reopen(connector: ConnectorIdentity, startOver: () => void): void {
    const entry = this.#entries.get(connectorKeyOf(connector));
    if (!entry) return;
    if (entry.reauthorizesOnReopen || !isOpen(entry) || this.#clock.now() >= entry.urlExpiresAtMs)
      return startOver();
    this.#wait(entry);
    this.#open(entry);
    this.#emit();
  }

  /** The user is back, and may have finished in the browser. */
  noteWindowFocus(connected: readonly ConnectorIdentity[], resumesOnFocus: boolean): void {
    const [resumed, settled] = [new Set<string>(), new Set<string>()];
    let hasReturned = false;
    for (const entry of this.#entries.values()) {
      if (this.#resumes(entry, resumesOnFocus)) {
        this.#resume(entry);
        (entry.status === 'waiting' ? resumed : settled).add(entry.key);
      } else if (entry.settlesOnReturn && entry.status === 'waiting') {
        entry.hasReturned = true;
        hasReturned = true;
      }
    }
    const clearable = connected.filter((identity) => {
      const key = connectorKeyOf(identity);
      return !settled.has(key) && (hasReturned || resumed.has(key));
    });
    this.clearResolved(clearable, { isConnected: true });
    if (resumed.size > 0 || settled.size > 0) this.#emit();
  }

  markFailed(failures: readonly FailedIdentity[]): void {
    this.#change(failures, (entry, { failureDetail, adminBlock }) => {
      const failure = { failureDetail, adminBlock };
      if (entry.status === 'timedOut') entry.outcomeAfterTimeout = failure;
      else if (isOpen(entry)) this.#fail(entry, failure);
      else return false;
      return true;
    });
  }

  /** All that the newest list refuses. What it refused before a sign-in began says nothing about that. */
  noteListedRefusals(refusals: readonly FailedIdentity[]): void {
    const details = new Map(refusals.map((refusal) => [connectorKeyOf(refusal), refusal.failureDetail]));
    this.#listedRefusalKeys = new Set(details.keys());
    let hasChanged = false;
    for (const entry of this.#entries.values()) {
      if (!details.has(entry.key)) entry.ignoresListedRefusal = false;
      else if (!entry.ignoresListedRefusal && isOpen(entry)) {
        this.#fail(entry, { failureDetail: details.get(entry.key) });
        hasChanged = true;
      }
    }
    if (hasChanged) this.#emit();
  }

  markCompleted(identities: readonly ConnectorIdentity[]): void {
    this.#change(identities, (entry) => this.#drop(entry));
  }

  /** `isConnected`: their rows say so, which means nothing where the old sign-in stayed good. */
  clearResolved(identities: readonly ConnectorIdentity[], { isConnected }: { isConnected: boolean }): void {
    this.#change(identities, (entry) => {
      const saysNothing = isConnected && entry.rowStaysConnected && !entry.hasReturned;
      return saysNothing ? false : this.#drop(entry);
    });
  }

  reset(): void {
    this.#epoch++;
    for (const { timeout } of this.#entries.values()) timeout?.dispose();
    this.#entries.clear();
    this.#listedRefusalKeys = new Set();
    this.#emit();
  }

  #change<Identity extends ConnectorIdentity>(
    identities: readonly Identity[],
    change: (entry: Entry, identity: Identity) => boolean,
  ): void {
    const changed = identities.filter((identity) => {
      const entry = this.#entries.get(connectorKeyOf(identity));
      return entry !== undefined && change(entry, identity);
    });
    if (changed.length > 0) this.#emit();
  }

  /** Stands last, as the newest. */
  #add(begun: KeptSignIn & Omit<HandoffRequest, 'connector' | 'authorizationUrlLifetimeMs'>): Entry {
    const entry: Entry = {
      ...begun,
      reauthorizesOnReopen: opensOnce(begun.authorizationUrl),
      status: 'waiting',
      stillSigningIn: false,
      outcomeAfterTimeout: null,
      hasReturned: false,
      timeout: null,
      openAttempt: 0,
      ignoresListedRefusal: this.#listedRefusalKeys.has(begun.key),
    };
    this.#entries.delete(entry.key);
    this.#entries.set(entry.key, entry);
    return entry;
  }

  #drop(entry: Entry): boolean {
    entry.timeout?.dispose();
    return this.#entries.delete(entry.key);
  }

  #fail(entry: Entry, { failureDetail, adminBlock }: SignInFailure): void {
    entry.timeout?.dispose();
    entry.timeout = null;
    Object.assign(entry, { status: 'failed', failureDetail, adminBlock });
  }

  #resumes({ status, urlExpiresAtMs, outcomeAfterTimeout }: Entry, resumesOnFocus: boolean): boolean {
    return (
      resumesOnFocus &&
      status === 'timedOut' &&
      (outcomeAfterTimeout !== null || this.#clock.now() < urlExpiresAtMs)
    );
  }

  #resume(entry: Entry): void {
    const outcome = entry.outcomeAfterTimeout;
    entry.outcomeAfterTimeout = null;
    if (outcome) this.#fail(entry, outcome);
    else this.#wait(entry);
  }

  #wait(entry: Entry): void {
    entry.timeout?.dispose();
    Object.assign(entry, { status: 'waiting', hasReturned: false, stillSigningIn: false });
    this.#arm(entry);
  }

  #arm(entry: Entry): void {
    const remainingMs = entry.urlExpiresAtMs - this.#clock.now();
    const delayMs = entry.stillSigningIn ? remainingMs : Math.min(this.#timeoutMs, remainingMs);
    entry.timeout = this.#clock.schedule(Math.max(0, delayMs), () => {
      entry.timeout = null;
      if (this.#entries.get(entry.key) !== entry || entry.status !== 'waiting') return;
      if (entry.waitsLong && !entry.stillSigningIn && this.#timeoutMs < remainingMs) {
        entry.stillSigningIn = true;
        this.#arm(entry);
      } else entry.status = 'timedOut';
      this.#emit();
    });
  }

  #open(entry: Entry): void {
    const attempt = ++entry.openAttempt;
    void this.#tryToOpen(entry.authorizationUrl).then((isOpened) => {
      const isCurrent = this.#entries.get(entry.key) === entry && entry.openAttempt === attempt;
      if (isOpened || !isCurrent || entry.status !== 'waiting') return;
      entry.timeout?.dispose();
      entry.timeout = null;
      entry.status = 'openFailed';
      this.#emit();
    });
  }

  #tryToOpen(url: string): Promise<boolean> {
    return Promise.try(this.#openUrl, { url }).then(
      () => true,
      () => false,
    );
  }

  #emit(): void {
    this.snapshot.set(
      new Map(
        [...this.#entries.values()].map((entry) => {
          const { key, displayName, authorizationUrl, status, failureDetail, adminBlock } = entry;
          const { portConflictDetail, microsoftAccountType } = entry;
          const stillSigningIn = entry.stillSigningIn && status === 'waiting' ? (true as const) : undefined;
          const optional = {
            failureDetail,
            adminBlock,
            portConflictDetail,
            microsoftAccountType,
            stillSigningIn,
          };
          return [key, { key, displayName, authorizationUrl, status, ...withoutAbsent(optional) }];
        }),
      ),
    );
  }
}
