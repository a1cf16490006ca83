import { expect, test } from 'vitest';
import type { TailnetDiscovery } from '../../../contracts/host/tailnets.ts';
import { discoverTailnet } from './discoverTailnet.ts';

test('the sign-in page opens only once, and a replaced search’s answer is ignored', async () => {
  const signIn: TailnetDiscovery = { kind: 'sign_in', signInUrl: 'https://id.example/' };
  const found: TailnetDiscovery = { kind: 'found', magicDnsSuffix: 'a.ts.net' };
  const run = async (replacedAt: number) => {
    const steps: TailnetDiscovery[] = [signIn, signIn, { kind: 'waiting' }, found];
    const opened: string[] = [];
    let asked = 0;
    const result = await discoverTailnet({
      discover: async () => steps[asked++] ?? found,
      open: async (url) => opened.push(url),
      isCurrent: () => asked < replacedAt,
      wait: async () => {},
    });
    return [result, opened];
  };
  expect(await run(Infinity)).toEqual([found, ['https://id.example/']]);
  expect(await run(4)).toEqual([{ kind: 'cancelled' }, ['https://id.example/']]);
});
