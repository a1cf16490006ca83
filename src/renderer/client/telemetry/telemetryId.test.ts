import { expect, test } from 'vitest';
import { hashTelemetryId } from './telemetryId.ts';

test('ids are hashed as cyrb128 does it', () => {
  expect(hashTelemetryId('abc')).toBe('4664cddf317f7918ec487c9f600d8b09');
  expect(hashTelemetryId('')).toMatch(/^[\da-f]{32}$/);
});
