import type { JsonValue } from '../../../foundation/validate/json.ts';
import { ownMember } from '../../../foundation/validate/records.ts';
import type { Evaluations } from './bootstrapDocument.ts';
import type { ExposureLog } from './exposureLog.ts';

export interface EvaluationOptions {
  /** For a read that doesn't affect what the user sees. */
  disableExposureLog?: boolean;
}

export interface ExperimentReading {
  groupName: string | null;
  value: Record<string, unknown>;
}

/** Answers from what the backend has decided. */
export interface EvaluationClient {
  /** Absent for a gate that the backend knows nothing of. */
  checkGate(name: string, options?: EvaluationOptions): boolean | undefined;
  getDynamicConfig(name: string, options?: EvaluationOptions): unknown;
  getExperiment(name: string, options?: EvaluationOptions): ExperimentReading;
}

export function createEvaluationClient(
  { userId, gates, configs, experiments }: Evaluations,
  log: Pick<ExposureLog, 'add'>,
): EvaluationClient {
  const note = (
    kind: 'gate' | 'config' | 'experiment',
    name: string,
    value: JsonValue,
    { disableExposureLog = false }: EvaluationOptions = {},
  ) => {
    if (!disableExposureLog && userId !== null) log.add({ kind, name, value, userId });
  };

  return {
    checkGate(name, options) {
      const isOn = ownMember(gates, name);
      note('gate', name, isOn ?? null, options);
      return isOn;
    },
    getDynamicConfig(name, options) {
      const value = ownMember(configs, name);
      note('config', name, value !== undefined, options);
      return value;
    },
    getExperiment(name, options) {
      const reading = ownMember(experiments, name) ?? { groupName: null, value: {} };
      note('experiment', name, reading.groupName, options);
      return reading;
    },
  };
}
