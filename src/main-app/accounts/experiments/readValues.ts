import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { valueKindOf } from '../../../foundation/validate/rpcValidator.ts';
import type { LogProblem } from './bootstrapFetch.ts';
import type { EvaluationClient, EvaluationOptions } from './evaluationClient.ts';
import type { ExperimentOverrides, FlagOverrides } from './overrides.ts';
import type {
  DynamicConfig,
  DynamicConfigName,
  EXPERIMENTS_REGISTRY,
  ExperimentName,
  ExperimentParams,
} from './registry.ts';
import type { ValueSet } from './valueSet.ts';

export interface ExperimentValue<Params> {
  groupName: string | null;
  value: Params;
}

/** Answers the host's three kinds of questions, with defaults for what the backend hasn't decided. */
export interface ValueReader {
  checkFeatureGate(name: string, options?: EvaluationOptions): boolean;
  getDynamicConfig<Name extends DynamicConfigName>(
    name: Name,
    options?: EvaluationOptions,
  ): DynamicConfig<Name>;
  /** Null until the backend has answered. */
  readExperiment<Name extends ExperimentName>(
    name: Name,
    options?: EvaluationOptions,
  ): ExperimentValue<ExperimentParams<Name>> | null;
}

/** Stands for the group of users that the developer has put themselves in. */
const OVERRIDE_GROUP = 'override';

export function createValueReader(deps: {
  registry: typeof EXPERIMENTS_REGISTRY;
  client(): EvaluationClient | null;
  /** Whether its values were decided for whoever is signed in. */
  isOfAccount(): boolean;
  isAuthenticatedBootstrapPending(): boolean;
  flagOverrides: Pick<FlagOverrides, 'read'>;
  experimentOverrides: Pick<ExperimentOverrides, 'read'>;
  /** Overrides for this run, empty where nobody may set any. */
  environment: { gates: ReadonlyMap<string, boolean>; configs: string | undefined };
  log: LogProblem;
}): ValueReader {
  const { registry, client, flagOverrides, experimentOverrides, environment, log } = deps;
  const configOverrides = parseJsonOrUndefined(environment.configs ?? '');

  const parse = <Value extends object>(entry: ValueSet<Value>, value: unknown): Value | null => {
    try {
      return entry.parse(value);
    } catch (error) {
      log('config_parse_failed', error);
      return null;
    }
  };

  return {
    checkFeatureGate(name, options) {
      const flag = Object.hasOwn(registry.FLAGS, name) ? registry.FLAGS[name] : undefined;
      if (flag?.requiresAuthenticatedBootstrap && deps.isAuthenticatedBootstrapPending()) return false;
      // A gate that is closed to strangers or to the last account may be open to this one.
      const isDecided = !flag?.default || deps.isOfAccount();
      return (
        flagOverrides.read(name) ??
        environment.gates.get(name) ??
        (isDecided ? client()?.checkGate(name, options) : undefined) ??
        flag?.default ??
        false
      );
    },
    getDynamicConfig(name, options) {
      const entry: ValueSet = registry.DYNAMIC_CONFIGS[name];
      const override = isUnknownRecord(configOverrides) ? configOverrides[name] : undefined;
      const value = isLike(override, entry.fallbackValues)
        ? override
        : client()?.getDynamicConfig(name, options);
      return (parse(entry, value) ?? entry.fallbackValues) as DynamicConfig<typeof name>;
    },
    readExperiment(name, options) {
      const evaluations = client();
      if (!evaluations) return null;
      const entry: ValueSet = registry.EXPERIMENTS[name];
      const overrides = experimentOverrides.read(name);
      if (overrides) {
        const { groupName, value } = evaluations.getExperiment(name, { disableExposureLog: true });
        const overridden = parse(entry, { ...value, ...overrides });
        if (overridden)
          return {
            groupName: groupName || OVERRIDE_GROUP,
            value: overridden as ExperimentParams<typeof name>,
          };
      }
      const reading = evaluations.getExperiment(name, options);
      const value = parse(entry, reading.value);
      return value && { ...reading, value: value as ExperimentParams<typeof name> };
    },
  };
}

/** One member that is unknown or of the wrong type makes the whole override suspicious. */
function isLike(override: unknown, fallback: object): override is object {
  if (!isUnknownRecord(override)) return false;
  const kinds = new Map(Object.entries(fallback).map(([name, value]) => [name, valueKindOf(value)]));
  return Object.entries(override).every(([name, value]) => kinds.get(name) === valueKindOf(value));
}
