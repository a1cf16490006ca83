import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { createTestHost } from '../testing/testHost.ts';
import { openTestClient } from '../testing/testClient.ts';

test('a phone code whose answer was lost counts as confirmed at the next try, though it works only once', async () => {
  const host = createTestHost();
  const linked: { handleId: string }[] = [];
  let isAway = false;
  const orAway = <Answer>(answer: Answer): Answer => {
    if (isAway) throw new EdgeCallFailure({ code: 'source/transport-failure', detail: '' });
    return answer;
  };
  Object.assign(host.handlers, {
    getOrvoBotMessagingLinkStatus: () =>
      orAway({ disabledByTeamAdmin: false, lineNumber: null, pendingCode: null }),
    listOrvoBotMessagingLinkedPhones: () => orAway([...linked]),
    confirmOrvoBotMessagingPhoneCode() {
      if (linked.length > 0) return { kind: 'expired' };
      linked.push({ handleId: 'phone' });
      isAway = true;
      return orAway(null);
    },
  });
  const { client } = await openTestClient(host, realClock);
  const { textingLine } = client;
  textingLine.load();
  await vi.waitUntil(() => textingLine.phones.get().status === 'ready', { interval: 1 });
  const confirm = () => textingLine.confirm({ codeId: 'code', code: '123456', confirmMove: false });
  await expect(confirm()).rejects.toThrow();
  isAway = false;
  await textingLine.refresh();
  expect(await confirm()).toMatchObject({ kind: 'linked' });
});
