import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import {
  type DashboardAction,
  SPENDING_DASHBOARD_URL,
  TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID,
  usageActionKey,
} from '../../../foundation/model/accounts/usageAction.ts';
import { ErrorDetails_ButtonSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import { usageActionFromCta } from './accountActions.ts';

type Button = NonNullable<Parameters<typeof create<typeof ErrorDetails_ButtonSchema>>[1]>;
const label = 'Go on';
const url = 'https://www.example.test/plans';
const command = (commandId: string, args = {}) =>
  ({ case: 'clientAction', value: { commandId, args } }) as const;
const dashboard = (action: string) =>
  ({ case: 'dashboardAction', value: { action, args: { seat: '1' } } }) as const;

test.each<[Button, unknown]>([
  [
    { label, action: { case: 'url', value: url } },
    { kind: 'open-url', label, url },
  ],
  [{ label, action: { case: 'url', value: 'file:///bin/sh' } }, undefined],
  [{ label: '', action: { case: 'url', value: url } }, undefined],
  [{ label: '', action: { case: 'switchModel', value: {} } }, { kind: 'switch-model' }],
  [
    { label, action: dashboard('request-premium-seat') },
    {
      kind: 'dashboard-action',
      label,
      action: 'request-premium-seat',
      args: { seat: '1' },
      successMessage: null,
    },
  ],
  [
    { label, action: dashboard('open-spending-dashboard') },
    { kind: 'open-url', label, url: SPENDING_DASHBOARD_URL },
  ],
  [{ label, action: dashboard('delete-account') }, undefined],
  [
    { label, action: command(TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID, { entrypoint: '' }) },
    { kind: 'open-buy-credits', label, entrypoint: null },
  ],
  [{ label, action: command('tamb.quit') }, undefined],
  [{ label, action: { case: 'upgrade', value: 'plus' } }, undefined],
])('a button leads only where the app can go: %j', (button, expected) => {
  expect(usageActionFromCta(create(ErrorDetails_ButtonSchema, button))).toEqual(expected);
});

test('the same action has the same key, however it is written', () => {
  const action = (args: Record<string, string>, name: DashboardAction = 'request-premium-seat') =>
    usageActionKey({ kind: 'dashboard-action', label, action: name, args, successMessage: null });
  expect(action({ a: '1', b: '2' })).toBe(action({ b: '2', a: '1' }));
  expect(action({ a: '1' })).not.toBe(action({ a: '1' }, 'merge-accounts'));
  const link = (address: string) => usageActionKey({ kind: 'open-url', label, url: address });
  expect(link('https://WWW.example.test:443')).toBe(link('https://www.example.test/'));
});
