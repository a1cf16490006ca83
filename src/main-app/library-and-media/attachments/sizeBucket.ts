import { brandLiteralEnum, type TelemetryText } from '../../../foundation/log/telemetryValues.ts';

const KIB = 1024;
const BUCKETS = [
  [256 * KIB, brandLiteralEnum('lt_256k')],
  [KIB * KIB, brandLiteralEnum('lt_1m')],
  [8 * KIB * KIB, brandLiteralEnum('lt_8m')],
  [32 * KIB * KIB, brandLiteralEnum('lt_32m')],
] as const;

export const sizeBucketOf = (sizeBytes: number): TelemetryText =>
  BUCKETS.find(([below]) => sizeBytes < below)?.[1] ?? brandLiteralEnum('ge_32m');
