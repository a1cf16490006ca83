import type { AdminBlock } from '../../../../foundation/mcp/adminBlock.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { nonEmptyText, number, text } from '../../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { type ConnectorIdentity, connectorKeyOf } from './connectorKeys.ts';

const TIMEOUT_MS = 2 * 60_000;

/** `interrupted`: the app ended meanwhile, so the browser has nothing to come back to. */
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
  /** Nothing tells how it ended, so the user's return settles it. */
  settlesOnReturn?: boolean;
  /** The Bot for which the user has agreed to it. */
  agreedForBot?: string | undefined;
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

/** What is known of a sign-in from its beginning. */
interface SignIn extends KeptSignIn, Omit<HandoffRequest, 'connector' | 'authorizationUrlLifetimeMs'> {}

type Course =
  | { status: 'waiting'; timeout: Handle; stillSigningIn: boolean }
  /** `outcome`: came later, and is shown when the user comes back. */
  | { status: 'timedOut'; outcome: SignInFailure | null }
  | ({ status: 'failed' } & SignInFailure)
  | { status: 'openFailed' | 'interrupted' };

interface Entry {
  readonly signIn: SignIn;
  course: Course;
  hasReturned: boolean;
  /** The list had refused this one before the sign-in began, and says so until it is read again. */
  ignoresListedRefusal: boolean;
}

/** Such a page was ordered from the service beforehand, and most give it out only once. */
const opensOnce = ({ authorizationUrl }: SignIn): boolean =>
  URL.parse(authorizationUrl)?.searchParams.has('request_uri') === true;

const isOpen = ({ course }: Entry) => course.status === 'waiting' || course.status === 'openFailed';

const stopTimeout = (entry: Entry | undefined): void => {
  if (entry?.course.status === 'waiting') entry.course.timeout.dispose();
};

const turnTo = (entry: Entry, course: Course): void => {
  stopTimeout(entry);
  entry.course = course;
};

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
    const urlExpiresAtMs = this.#clock.now() + authorizationUrlLifetimeMs;
    const entry = this.#add({ ...request, key, urlExpiresAtMs });
    this.#wait(entry);
    this.#open(entry);
    this.#emit();
  }

  /** Those that another page can take up. The others end without the browser's return. */
  kept(): KeptSignIn[] {
    return [...this.#entries.values()]
      .filter(({ signIn, course: { status } }) => {
        const isUnderWay = status === 'waiting' || status === 'timedOut';
        return isUnderWay && !signIn.rowStaysConnected && !signIn.settlesOnReturn;
      })
      .map(({ signIn: { key, displayName, authorizationUrl, urlExpiresAtMs } }) => ({
        key,
        displayName,
        authorizationUrl,
        urlExpiresAtMs,
      }));
  }

  /** The newer of two for the same account counts. */
  takeUp(signIn: KeptSignIn, { isPending }: { isPending: boolean }): void {
    const known = this.#entries.get(signIn.key);
    if (known && known.signIn.urlExpiresAtMs >= signIn.urlExpiresAtMs) return;
    const entry = this.#add(signIn);
    if (isPending) this.#wait(entry);
    this.#emit();
  }

  /** Asks first, unless the user is only trying again. */
  async beginWithConsent(
    request: HandoffRequest,
    confirm: (displayName: string) => Promise<boolean>,
  ): Promise<'opened' | 'declined'> {
    const known = this.#entries.get(connectorKeyOf(request.connector));
    const isRetry =
      known &&
      known.signIn.agreedForBot === request.agreedForBot &&
      (known.course.status !== 'waiting' || known.course.stillSigningIn || opensOnce(known.signIn));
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
    const isGood = !opensOnce(entry.signIn) && this.#clock.now() < entry.signIn.urlExpiresAtMs;
    if (!isGood || !isOpen(entry)) return startOver();
    this.#wait(entry);
    this.#open(entry);
    this.#emit();
  }

  /** The user is back, and may have finished in the browser. */
  noteWindowFocus(connected: readonly ConnectorIdentity[], resumesOnFocus: boolean): void {
    const [resumed, settled] = [new Set<string>(), new Set<string>()];
    let hasReturned = false;
    for (const entry of this.#entries.values()) {
      const { key, settlesOnReturn } = entry.signIn;
      if (resumesOnFocus && this.#resume(entry)) {
        (entry.course.status === 'waiting' ? resumed : settled).add(key);
      } else if (settlesOnReturn && entry.course.status === 'waiting') {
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
      if (entry.course.status === 'timedOut') entry.course.outcome = failure;
      else if (isOpen(entry)) turnTo(entry, { status: 'failed', ...failure });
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
      const { key } = entry.signIn;
      if (!details.has(key)) entry.ignoresListedRefusal = false;
      else if (!entry.ignoresListedRefusal && isOpen(entry)) {
        turnTo(entry, { status: 'failed', failureDetail: details.get(key) });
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
      const saysNothing = isConnected && entry.signIn.rowStaysConnected && !entry.hasReturned;
      return saysNothing ? false : this.#drop(entry);
    });
  }

  reset(): void {
    this.#epoch++;
    this.#entries.values().forEach(stopTimeout);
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

  /** Stands last, as the newest, and isn't waited for yet. */
  #add(signIn: SignIn): Entry {
    const { key } = signIn;
    const entry: Entry = {
      signIn,
      course: { status: 'interrupted' },
      hasReturned: false,
      ignoresListedRefusal: this.#listedRefusalKeys.has(key),
    };
    stopTimeout(this.#entries.get(key));
    this.#entries.delete(key);
    this.#entries.set(key, entry);
    return entry;
  }

  #drop(entry: Entry): boolean {
    stopTimeout(entry);
    return this.#entries.delete(entry.signIn.key);
  }

  /** Goes on with one that has timed out, where there is anything to go on with. */
  #resume(entry: Entry): boolean {
    if (entry.course.status !== 'timedOut') return false;
    const { outcome } = entry.course;
    if (outcome) turnTo(entry, { status: 'failed', ...outcome });
    else if (this.#clock.now() < entry.signIn.urlExpiresAtMs) this.#wait(entry);
    else return false;
    return true;
  }

  #wait(entry: Entry): void {
    const timeout = this.#armTimeout(entry, { stillSigningIn: false });
    turnTo(entry, { status: 'waiting', timeout, stillSigningIn: false });
    entry.hasReturned = false;
  }

  #armTimeout(entry: Entry, { stillSigningIn }: { stillSigningIn: boolean }): Handle {
    const { urlExpiresAtMs, waitsLong } = entry.signIn;
    const remainingMs = urlExpiresAtMs - this.#clock.now();
    const delayMs = stillSigningIn ? remainingMs : Math.min(this.#timeoutMs, remainingMs);
    return createDelayPolicy({ name: 'mcp-sign-in', delayMs: Math.max(0, delayMs), clock: this.#clock }).arm(
      () => {
        const { course } = entry;
        if (course.status !== 'waiting') return;
        if (waitsLong && !stillSigningIn && this.#timeoutMs < remainingMs) {
          course.stillSigningIn = true;
          course.timeout = this.#armTimeout(entry, course);
        } else turnTo(entry, { status: 'timedOut', outcome: null });
        this.#emit();
      },
    );
  }

  #open(entry: Entry): void {
    const { course } = entry;
    void this.#tryToOpen(entry.signIn.authorizationUrl).then((isOpened) => {
      const isCurrent = this.#entries.get(entry.signIn.key) === entry && entry.course === course;
      if (isOpened || !isCurrent) return;
      turnTo(entry, { status: 'openFailed' });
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
        [...this.#entries.values()].map(({ signIn, course }) => {
          const { key, displayName, authorizationUrl, portConflictDetail, microsoftAccountType } = signIn;
          const { status } = course;
          const optional = {
            portConflictDetail,
            microsoftAccountType,
            ...(status === 'failed' && {
              failureDetail: course.failureDetail,
              adminBlock: course.adminBlock,
            }),
            ...(status === 'waiting' && { stillSigningIn: course.stillSigningIn || undefined }),
          };
          return [key, { key, displayName, authorizationUrl, status, ...withoutAbsent(optional) }];
        }),
      ),
    );
  }
}
