import { expect, test } from 'vitest';
import { parseFeedbackReport } from './feedbackReport.ts';

const given = { accountSlot: ' a ', message: ' Hi ', submissionId: '5-f' };
const read = { accountSlot: 'a', message: 'Hi', submissionId: '5-f' };
const voiceCall = { callId: 'c', rating: 'up' };

test.each([
  [given, { ...read, kind: 'general', includeDiagnostics: false }],
  [
    { ...given, wantsResponse: true, includeDiagnostics: null, path: '/home' },
    { ...read, kind: 'general', includeDiagnostics: false, wantsResponse: true },
  ],
  [
    { ...given, kind: 'voice-call', voiceCall: { ...voiceCall, turns: ['secret'] } },
    { ...read, kind: 'voice-call', voiceCall },
  ],
  [{ ...given, message: ' \n' }, null],
  [{ ...given, message: 'x'.repeat(10_001) }, null],
  [{ ...given, submissionId: '../x' }, null],
  [{ ...given, conversationId: 7 }, null],
  [{ ...given, includeDiagnostics: 'yes' }, null],
  [{ ...given, kind: 'voice-call', voiceCall: { ...voiceCall, rating: 'fine' } }, null],
  [{ ...given, kind: 'praise' }, null],
])('reads feedback %#', (value, report) => {
  expect(parseFeedbackReport(value)).toStrictEqual(report);
});
