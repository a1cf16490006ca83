import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import type { AccountPillItem } from './accountPills.ts';
import { SeveralAccounts } from './SeveralAccounts.tsx';

const row = { id: '7', name: 'Mail', serverIdentifier: 'mail', status: 'needsAuth' } as McpServerSummary;
const accountOf = (label: string, handoff?: object) =>
  ({ key: label, row: { ...row, accountKey: label }, label, statusLabel: '', handoff }) as AccountPillItem;

test('each account that failed to connect says why, and a press copies what its administrator needs', async () => {
  const { client } = await openTestClient(createTestHost(), realClock);
  const copied: string[] = [];
  vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(async (words) => void copied.push(words));
  const accounts = [
    accountOf('Home'),
    accountOf('School', { status: 'failed', failureDetail: 'You said no.' }),
    accountOf('Work', {
      status: 'failed',
      failureDetail: 'It is blocked.',
      adminBlock: { aadsts: '90094', blockedAtMs: 0 },
    }),
  ];
  const { container } = await mount(
    <TambClientProvider client={client}>
      <SeveralAccounts
        {...{ accounts }}
        face={{ name: 'Mail', icon: {} }}
        bot="Wren"
        subtitle=""
        choices={undefined}
        isReadOnly={false}
        connect={{ isBusy: false } as never}
        start={() => {}}
      />
    </TambClientProvider>,
  );
  const failures = [...container.querySelectorAll('button')].filter(({ textContent }) =>
    /: (You|It)/.test(textContent),
  );
  expect(failures.map(({ textContent }) => textContent)).toEqual([
    'School: You said no.',
    'Work: It is blocked.',
  ]);
  for (const button of failures) await act(async () => button.click());
  expect(copied).toEqual(['You said no.', expect.stringMatching(/^It is blocked\.\n[^]*90094/)]);
});
