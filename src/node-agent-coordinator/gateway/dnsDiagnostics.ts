import { randomBytes } from 'node:crypto';
import dns, { Resolver } from 'node:dns/promises';
import { type Clock, elapsedMs, realClock } from '../../foundation/clock.ts';
import { findErrorCodeToken } from '../../foundation/errors/errorCause.ts';
import { errorClassOf } from '../../foundation/errors/errorText.ts';
import { createDeadlinePolicy, type DeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { LOOKUP_RESULTS, type NetworkDiagnosis } from '../../contracts/coordinator/networkDiagnosis.ts';
import { reconnectCause } from '../../contracts/host/telemetry/closedLists.ts';
import { type CallReport, clusterOf } from './callReport.ts';

type Lookups = Pick<
  NetworkDiagnosis,
  'systemExact' | 'independentExact' | 'independentWildcard' | 'independentGeneral'
>;
type LookupResult = NetworkDiagnosis['systemExact'];
type Lookup = (hostname: string, signal: AbortSignal) => Promise<unknown>;

export interface DnsDiagnosticsOptions {
  clock?: Clock;
  deadline?: DeadlinePolicy;
  systemLookup?: Lookup;
  independentLookup?: Lookup;
  generalHostname?: string;
  createWildcardLabel?: () => string;
  onDiagnostic(report: NetworkDiagnosis): void;
}

const PROBE_INTERVAL_MS = 5 * 60_000;

/** Finds out, once for each outage, whose fault it is that the gateway's name doesn't resolve. */
export class GatewayDnsDiagnostics {
  readonly #options: Required<DnsDiagnosticsOptions>;
  #isInEpisode = false;
  #isProbing = false;
  #lastProbeAt = Number.NEGATIVE_INFINITY;

  constructor(options: DnsDiagnosticsOptions) {
    this.#options = {
      clock: realClock,
      deadline: createDeadlinePolicy({ name: 'gateway-dns-probe', timeoutMs: 5_000, clock: options.clock }),
      systemLookup: (hostname) => dns.lookup(hostname),
      independentLookup: lookUpIndependently,
      generalHostname: 'example.com',
      createWildcardLabel: () => `probe-${randomBytes(6).toString('hex')}`,
      ...options,
    };
  }

  observe({ outcome, causeSummary }: CallReport, baseUrl: string): void {
    if (outcome === 'ok') this.#isInEpisode = false;
    if (outcome !== 'dns' || this.#isInEpisode) return;
    const names = namesOf(baseUrl, this.#options.createWildcardLabel());
    const { clock } = this.#options;
    if (!names || this.#isProbing) return;
    if (elapsedMs(this.#lastProbeAt, clock.monotonicNow()) < PROBE_INTERVAL_MS) return;
    this.#isInEpisode = true;
    this.#isProbing = true;
    this.#lastProbeAt = clock.monotonicNow();
    void this.#probe(names, causeSummary ?? 'unknown').finally(() => {
      this.#isProbing = false;
    });
  }

  async #probe(names: ProbedNames, trigger: string): Promise<void> {
    const { systemLookup, independentLookup, generalHostname, onDiagnostic } = this.#options;
    const [systemExact, independentExact, independentWildcard, independentGeneral] = await Promise.all([
      this.#classOf(systemLookup, names.exact),
      this.#classOf(independentLookup, names.exact),
      this.#classOf(independentLookup, names.wildcard),
      this.#classOf(independentLookup, generalHostname),
    ]);
    const lookups = { systemExact, independentExact, independentWildcard, independentGeneral };
    try {
      onDiagnostic({
        cluster: names.cluster,
        trigger: reconnectCause(trigger),
        diagnosis: diagnoseDnsProbe(lookups),
        ...lookups,
      });
    } catch {
      // Nobody waits for a diagnosis.
    }
  }

  async #classOf(lookup: Lookup, hostname: string): Promise<LookupResult> {
    try {
      await this.#options.deadline.run((signal) => lookup(hostname, signal));
      return RESOLVED;
    } catch (error) {
      const found = findErrorCodeToken(error) ?? errorClassOf(error);
      return LOOKUP_RESULTS.find((known) => known === found) ?? 'other';
    }
  }
}

const RESOLVED = 'resolved';

function diagnoseDnsProbe(lookups: Lookups): NetworkDiagnosis['diagnosis'] {
  const isResolved = (name: keyof Lookups) => lookups[name] === RESOLVED;
  if (isResolved('independentExact'))
    return isResolved('systemExact') ? 'resolved_before_probe' : 'system_path_failure';
  if (isResolved('systemExact')) return 'independent_path_failure';
  if (isResolved('independentWildcard')) return 'endpoint_failure';
  return isResolved('independentGeneral') ? 'mivrenvm_failure' : 'general_dns_failure';
}

interface ProbedNames {
  exact: string;
  wildcard: string;
  cluster: string;
}

function namesOf(baseUrl: string, wildcardLabel: string): ProbedNames | undefined {
  const hostname = URL.parse(baseUrl)?.hostname ?? '';
  const cluster = clusterOf(hostname);
  return cluster ? { exact: hostname, wildcard: `${wildcardLabel}.${cluster}`, cluster } : undefined;
}

/** Asks public servers, past whatever this computer is set up with. */
async function lookUpIndependently(hostname: string, signal: AbortSignal): Promise<unknown> {
  const resolver = new Resolver();
  resolver.setServers(['1.1.1.1', '8.8.8.8']);
  signal.addEventListener('abort', () => resolver.cancel(), { once: true });
  return resolver.resolve4(hostname);
}
