import { expect, test } from 'vitest';
import { telemetryReportArgs } from './reportArgs.ts';
import type { ReportShape } from './reportShape.ts';
import { artifactEngagementReport } from './reports/artifacts.ts';
import { botShareReport, botSuggestionsReport } from './reports/bots.ts';
import { clientFailureReport } from './reports/clientFailure.ts';
import { customConnectorReport, marketplaceSearchReport } from './reports/connectors.ts';
import { agentLoadReport } from './reports/conversations.ts';
import { flightBookOnClickReport } from './reports/offers.ts';
import { onboardingAttributionReport, onboardingStepReport, signinGateReport } from './reports/onboarding.ts';
import { voiceCallTelemetry } from './reports/voiceCall.ts';

const load = { durationMs: 5, cold: true, session: 'default', boxState: '', outcome: 'ready' };
const invite = { action: 'invite_sent', agentId: 'a', via: 'link' };
const resource = {
  kind: 'client_resource',
  domain: 'agents',
  operation: 'list',
  state: 'failed',
  failureCode: 'source/cancelled',
  boundary: 'host',
};
const cardRendered = {
  kind: 'connector_card_rendered',
  connector: 'slack',
  headerAction: 'connect',
  handoffRow: false,
  labelInput: false,
  accountFooter: false,
  suggestions: false,
  accountRows: 'none',
};
const rows = {
  kind: 'transcript_paint_rows_changed',
  surface: 'chat',
  reason: 'live',
  removedRows: 1,
  insertedRows: 0,
  removedKind: 'timestamp',
  removedKindCount: 1,
  insertedKindCount: 0,
  rowsBefore: 3,
  rowsAfter: 2,
  viewport: 'in_view',
  scrollMode: 'pinned',
  occurrence: 1,
};
const corrupt = {
  kind: 'client_persistence',
  slice: 'roster',
  op: 'load',
  outcome: 'corrupt',
  error: { code: 'TAMB-E0700' },
};
const search = { searchId: 's', query: '🦊'.repeat(200), resultCount: 25, pluginIds: Array(25).fill('x') };
const suggestion = {
  action: 'shown',
  agentId: 'a',
  row: { source: 'slack' },
  position: 2,
  shownCount: 2,
};
const edit = {
  action: 'edit_saved',
  ref: { artifactType: 'document', storeId: 's', documentId: 'd' },
  surface: 'chat',
  inGroupChat: false,
};
const flight = { surface: 'order_card', link: 'airline_checkout', checkout: 'ready' };
const step = { step: 'meet', stepIndex: 16, direction: 'back' };
const attribution = { source: 'search', sourcePosition: 1 };

const receive = (shape: ReportShape<object>, report: unknown) => telemetryReportArgs(shape).check(report, []);

test.each<[string, ReportShape<object>, object, object]>([
  ['fields that no report has', agentLoadReport, load, { userEmail: 'x' }],
  ['fields of another variant', botShareReport, invite, { audience: 'private' }],
  ['fields that no client failure has', clientFailureReport, resource, { message: 'x' }],
  ['fields of another sign-in report', signinGateReport, { gate: 'signed_in' }, { stall: 'auth_status' }],
])('drops %s', (_what, shape, report, further) => {
  expect(receive(shape, { ...report, ...further })).toStrictEqual({ ok: true, value: report });
});

test.each<[ReportShape<object>, object, object[]]>([
  [agentLoadReport, load, [{ durationMs: Number.NaN }, { outcome: 'lost' }, { cold: undefined }]],
  [clientFailureReport, resource, [{ kind: 'toString' }, { domain: 'my secret plans' }]],
  [clientFailureReport, cardRendered, [{ ninth: 1 }, { connector: 'Acme payroll' }]],
  [
    clientFailureReport,
    rows,
    [
      { removedRows: 0 },
      { removedKindCount: 0 },
      { removedKind: undefined },
      { removedKindCount: 18 },
      { insertedKind: 'timestamp' },
    ],
  ],
  [
    clientFailureReport,
    corrupt,
    [{ error: { code: 'TAMB-E0701' } }, { outcome: 'ok' }, { outcome: 'quota' }, { slice: 'diary' }],
  ],
  [
    marketplaceSearchReport,
    search,
    [{ query: '' }, { query: 'x'.repeat(201) }, { resultCount: 24 }, { pluginIds: Array(26).fill('x') }],
  ],
  [
    botSuggestionsReport,
    suggestion,
    [{ position: 0 }, { position: 3 }, { row: { source: 'slack', icon: 'mail' } }],
  ],
  [
    artifactEngagementReport,
    edit,
    [
      { ref: { artifactType: 'canvas', canvasId: 'c' } },
      { ref: { ...edit.ref, title: 'x' } },
      { ref: { ...edit.ref, storeId: ' ' } },
    ],
  ],
  [flightBookOnClickReport, flight, [{ checkout: 'pending' }, { link: 'airline_site' }]],
  [onboardingStepReport, step, [{ stepIndex: 17 }]],
  [onboardingAttributionReport, attribution, [{ source: undefined }, { sourcePosition: 99 }]],
  [
    customConnectorReport,
    { stage: 'started', entrypoint: 'settings' },
    [{ stage: 'saved' }, { connector: 'Slack' }],
  ],
])('accepts a valid report, and refuses it with one field changed %#', (shape, report, changes) => {
  expect(receive(shape, report)).toStrictEqual({ ok: true, value: report });
  for (const change of changes) {
    expect(receive(shape, { ...report, ...change }), JSON.stringify(change)).toMatchObject({
      ok: false,
      expected: 'telemetry report',
    });
  }
});

const call = { call_id: 'call-0A1B2C3D-0000-4000-8000-00000000ABCD', telemetry_version: '1' };
const ended = {
  ...call,
  phase: 'ended',
  outcome: 'failed',
  connected: false,
  duration_ms: 0,
  elapsed_ms: 9,
  reason: 'mint',
};

test.each([
  [
    { ...ended, mint_code: 'brand_new', mint_limit: 'daily', caller: 'Ann' },
    { ...ended, mint_code: 'other', mint_limit: 'daily' },
  ],
  [{ ...ended, mint_limit: 'daily' }, undefined],
  [{ ...ended, hang_up_via: 'button' }, undefined],
  [{ ...ended, duration_ms: 5 }, undefined],
  [
    { ...call, phase: 'started', call_surface: 'fridge' },
    { ...call, phase: 'started' },
  ],
  [{ ...call, phase: 'started', telemetry_version: 1 }, undefined],
  [
    { ...call, phase: 'fault', fault_kind: 'protocol', fault_code: 'x' },
    { ...call, phase: 'fault', fault_kind: 'protocol' },
  ],
])('reads an event of a voice call %#', (event, read) => {
  expect(voiceCallTelemetry(event)).toStrictEqual(read);
});
