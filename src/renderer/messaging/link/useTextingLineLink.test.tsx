import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { type ConfirmCodeResult, FIRST_STEP, type LinkAddress, type SendCodeResult } from './linkStep.ts';
import { type TextingLineLink, useTextingLineLink } from './useTextingLineLink.ts';

const phone: LinkAddress = { kind: 'phone', number: '+447700900418' };
const codeNamed = (codeId: string): SendCodeResult => ({
  kind: 'sent',
  codeId,
  maskedAddress: '•••418',
  lineNumber: '+12025550100',
  expiresAtMs: 0,
  resendAfterMs: 0,
});

test('a correct code is accepted even if another was requested before the answer came', async () => {
  const sends: PromiseWithResolvers<SendCodeResult>[] = [];
  const confirming = Promise.withResolvers<ConfirmCodeResult>();
  const line = {
    send: () => (sends[sends.length] = Promise.withResolvers<SendCodeResult>()).promise,
    confirm: () => confirming.promise,
  };
  let link!: TextingLineLink;
  const Steps = () => {
    link = useTextingLineLink(line, FIRST_STEP);
    return null;
  };
  await mount(<Steps />);
  await act(async () => link.send.dispatch(phone));
  await act(async () => link.send.dispatch(phone));
  await act(async () => sends[1]!.resolve(codeNamed('second')));
  await act(async () => sends[0]!.resolve(codeNamed('first')));
  expect(link.step).toMatchObject({ kind: 'enter_code', sent: { codeId: 'second' } });

  if (link.step.kind !== 'enter_code') return;
  const { sent } = link.step;
  await act(async () => {
    link.confirm.dispatch(sent, '123456', false);
    link.send.dispatch(phone);
  });
  await act(async () => confirming.resolve({ kind: 'linked', lineNumber: null, arrivedAsSms: false }));
  await act(async () => sends[2]!.resolve(codeNamed('third')));
  expect(link.step.kind).toBe('linked');
});

test('moving to another step clears the error of the previous one', async () => {
  const line = {
    send: async () => codeNamed('first'),
    confirm: () => Promise.reject(new Error('away')),
  };
  let link!: TextingLineLink;
  const Steps = () => {
    link = useTextingLineLink(line, FIRST_STEP);
    return null;
  };
  await mount(<Steps />);
  await act(async () => link.send.dispatch(phone));
  if (link.step.kind !== 'enter_code') throw new Error(link.step.kind);
  const { sent } = link.step;
  await act(async () => link.confirm.dispatch(sent, '123456', false));
  expect(link.failure).toBeInstanceOf(Error);
  await act(async () => link.apply({ kind: 'change_number' }));
  expect(link.failure).toBeNull();
});
