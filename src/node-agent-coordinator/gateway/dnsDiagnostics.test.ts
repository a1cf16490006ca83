import { expect, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { GatewayDnsDiagnostics } from './dnsDiagnostics.ts';
import type { CallReport } from './callReport.ts';

const call = (outcome: CallReport['outcome']): CallReport => ({
  kind: 'gateway-call',
  method: 'health',
  latencyMs: 1,
  baseUrlKind: 'remote',
  outcome,
  causeSummary: 'TypeError/ENOTFOUND',
});

/** `answers` are the names that resolve: by the system, then by the independent resolver. */
function openDiagnostics(answers: { system?: string[]; independent?: string[] }) {
  const clock = createManualClock();
  const diagnoses: string[] = [];
  const lookup = (names: string[]) => async (hostname: string) => {
    if (!names.includes(hostname)) throw Object.assign(new Error('no such name'), { code: 'ENOTFOUND' });
  };
  const diagnostics = new GatewayDnsDiagnostics({
    clock,
    systemLookup: lookup(answers.system ?? []),
    independentLookup: lookup(answers.independent ?? []),
    generalHostname: 'general',
    createWildcardLabel: () => 'any',
    onDiagnostic: ({ diagnosis }) => diagnoses.push(diagnosis),
  });
  const observe = async (outcome: CallReport['outcome'], baseUrl = 'https://box7.eu.boxes.example') => {
    diagnostics.observe(call(outcome), baseUrl);
    await clock.advance(0);
  };
  return { clock, diagnoses, observe };
}

const exact = 'box7.eu.boxes.example';
const cases: [diagnosis: string, answers: Parameters<typeof openDiagnostics>[0]][] = [
  ['resolved_before_probe', { system: [exact], independent: [exact] }],
  ['system_path_failure', { independent: [exact] }],
  ['independent_path_failure', { system: [exact] }],
  ['endpoint_failure', { independent: ['any.eu.boxes.example', 'general'] }],
  ['mivrenvm_failure', { independent: ['general'] }],
  ['general_dns_failure', {}],
];
test.each(cases)('diagnoses %s', async (diagnosis, answers) => {
  const { diagnoses, observe } = openDiagnostics(answers);
  await observe('dns');
  expect(diagnoses).toEqual([diagnosis]);
});

test('an outage is diagnosed once, and the next one only after some minutes', async () => {
  const { clock, diagnoses, observe } = openDiagnostics({});
  await observe('dns', 'http://127.0.0.1:80');
  expect(diagnoses).toHaveLength(0);
  for (const outcome of ['dns', 'dns', 'ok', 'dns'] as const) await observe(outcome);
  expect(diagnoses).toHaveLength(1);
  await clock.advance(5 * 60_000);
  await observe('dns');
  expect(diagnoses).toHaveLength(2);
});
