import { expect, test } from 'vitest';
import { PERMISSION_REFUSAL } from '../../foundation/local-tools/decideUse.ts';
import { ADA, BOB, executorBench } from './testing/executorBench.ts';

const CALENDAR = { bundleId: 'com.example.calendar', name: 'Calendar' };

test('a device tool runs when its app is approved or freshly granted, and never under "never"', async () => {
  const freshGrants = new Set<string>();
  const { ask, approve, setSettings } = executorBench({
    toolSets: [
      {
        offers: (toolId) => toolId === 'calendar',
        localTools: async () => ({}),
        consentApp: () => CALENDAR,
        takeFreshGrant: (toolId) => freshGrants.delete(toolId),
        run: async () => ({ status: 'done', outputJson: '{}' }),
      },
    ],
  });
  const call = async (approvalId?: string, origin = ADA, toolId = 'calendar') => {
    const made = { toolId, inputJson: '', conversationId: 'c', approvalId };
    const answer = (await ask({ kind: 'local-tool', requestId: 'r', call: made }, origin)).at(-1);
    return answer?.kind === 'local-tool-result' && answer.outcome;
  };
  const asks = { status: 'ask', outputJson: JSON.stringify(CALENDAR) };
  const approvalId = approve('use-app', CALENDAR.bundleId);

  setSettings({ localToolPermission: 'always' });
  expect([await call(), await call(approvalId, BOB), await call(approve('use-app', 'other'))]).toEqual([
    asks,
    asks,
    asks,
  ]);
  expect(await call(approvalId)).toMatchObject({ status: 'done' });
  expect(await call(approvalId, ADA, 'unknown')).toMatchObject({ status: 'failed' });
  freshGrants.add('calendar');
  expect([await call(), await call()]).toMatchObject([{ status: 'done' }, asks]);
  freshGrants.add('calendar');
  setSettings({ localToolPermission: 'never' });
  expect(await call(approvalId)).toEqual({ status: 'failed', error: PERMISSION_REFUSAL });
});
