/** The versions of the kit's two halves. */
const VERSIONS = Object.freeze({ 'commerce-core': '4.47.0', 'commerce-ui': '4.47.0' });

export interface HostContext {
  app: string;
  appVersion?: string;
  client: string;
  platform?: string;
}

export interface CatalogContext {
  catalogVersion: string;
  personalized: boolean;
}

export interface CommerceEvent {
  /** Such as "top_up_submitted". */
  name: string;
  [field: string]: unknown;
}

export interface TelemetrySink {
  track(record: Readonly<Record<string, unknown>>): void;
}

/** Says what people do with the kit, as parts of one journey. */
export interface CommerceTracker {
  /** The journey's id. */
  readonly fid: string;
  readonly entrypoint: string | undefined;
  track(event: CommerceEvent): void;
  startJourney(journey?: { fid?: string; entrypoint?: string }): void;
  setCatalogContext(context: CatalogContext): void;
  setHostContext(host: HostContext): void;
  setExperimentArm(name: string, arm: string): void;
}

export function createCommerceTracker(options: {
  sink: TelemetrySink;
  source: string;
  host: HostContext;
  onError?: (error: unknown) => void;
}): CommerceTracker {
  const { sink, source, onError } = options;
  let { host } = options;
  let fid: string = crypto.randomUUID();
  let entrypoint: string | undefined;
  let catalog: Partial<CatalogContext> = {};
  let experiments: Readonly<Record<string, string>> = {};
  return {
    get fid() {
      return fid;
    },
    get entrypoint() {
      return entrypoint;
    },
    track(event) {
      try {
        sink.track({
          catalogVersion: catalog.catalogVersion,
          entrypoint,
          experiments,
          fid,
          hostApp: host.app,
          hostAppVersion: host.appVersion,
          hostClient: host.client,
          hostPlatform: host.platform,
          packageVersion: VERSIONS['commerce-ui'],
          personalized: catalog.personalized,
          schemaVersion: 1,
          source,
          ...event,
        });
      } catch (error) {
        onError?.(error);
      }
    },
    startJourney(journey = {}) {
      const next = journey.fid ?? crypto.randomUUID();
      if (next !== fid) experiments = {};
      fid = next;
      entrypoint = journey.entrypoint;
    },
    setCatalogContext(context) {
      catalog = context;
    },
    setHostContext(context) {
      host = context;
    },
    setExperimentArm(name, arm) {
      experiments = { ...experiments, [name]: arm };
    },
  };
}
