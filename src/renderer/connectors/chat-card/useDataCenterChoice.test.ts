import { expect, test } from 'vitest';
import { createDataCenterChoice } from './useDataCenterChoice.ts';

test('the data centre chosen for a service is suggested again for that service only', async () => {
  const proposed: (string | undefined)[] = [];
  const choose = createDataCenterChoice({
    say: (id) => id,
    async raise(request) {
      if (request.kind !== 'confirm') return false;
      proposed.push(request.choices?.choice);
      await request.perform?.(request.choices?.options[0]?.value ?? null);
      return true;
    },
  });
  const at = async (id: string) => (await choose({ name: id, dataCenters: [{ id, label: id }] }))?.dataCenter;
  expect([await at('eu'), await at('eu'), await at('us')]).toEqual(['eu', 'eu', 'us']);
  expect(proposed).toEqual(['', 'eu', '']);
});
