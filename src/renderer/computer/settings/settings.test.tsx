import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { MACHINE_REMOVAL_REFUSED } from '../../../foundation/model/accounts/machineRemovalRefusal.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { EgressRoutingCard } from './EgressRoutingCard.tsx';
import { ComputerUseSection } from './mac/ComputerUseSection.tsx';
import { MessagesSection } from './mac/MessagesSection.tsx';
import { ComputersSection } from './machines/ComputersSection.tsx';

type Args = Record<string, unknown>;

/** Opens a section with the real client, on a Mac. */
async function open(
  section: ReactNode,
  handlers: Record<string, (args: Args) => unknown>,
  gates: Record<string, boolean> = { tamb_messages_tools: true },
) {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Macintosh');
  const host = createTestHost();
  const experiments = { featureGates: gates, accountSlot: 'ada' };
  Object.assign(host.handlers, { getExperimentsSnapshot: () => experiments, ...handlers });
  const { client } = await openTestClient(host, createManualClock());
  const page = document.createElement('div');
  const root = createRoot(page);
  onTestFinished(() => root.unmount());
  root.render(<TambClientProvider client={client}>{section}</TambClientProvider>);
  const control = (name: string) =>
    [...page.querySelectorAll<HTMLElement>('button, [role=switch]')].find(
      (one) =>
        (one.getAttribute('aria-label') ?? one.textContent) === name &&
        !one.matches(':disabled, [aria-disabled="true"]'),
    );
  return {
    host,
    client,
    page,
    shows: (words: string) => vi.waitFor(() => expect(page.textContent).toContain(words)),
    press: async (name: string) => (await vi.waitUntil(() => control(name))).click(),
  };
}

test('removing a computer asks first, naming it, and a refusal is shown', async () => {
  const facts = { kind: 'desktop', connected: true, messagesEnabled: false };
  const machines = ['Here', 'Attic', 'Office'].map((label) => ({
    ...facts,
    label,
    machineId: `id-${label}`,
    isCurrent: label === 'Here',
  }));
  const asked: unknown[] = [];
  const { client, press, shows } = await open(<ComputersSection />, {
    getTambMachines: () => ({ machines, currentMachineRemoved: false }),
    removeTambMachine({ machineId }) {
      asked.push(machineId);
      throw new EdgeCallFailure({ code: MACHINE_REMOVAL_REFUSED, detail: 'rate_limited' });
    },
  });
  await press('Other computers');
  for (const [name, isConfirmed] of [
    ['Attic', false],
    ['Office', true],
  ] as const) {
    await press(`Remove ${name}`);
    const question = await vi.waitUntil(client.alert.shown.get);
    question.answer(isConfirmed);
    question.close();
  }
  await shows('Too many computers were removed');
  expect(asked).toEqual(['id-Office']);
});

test('this computer shows the permission that is in force, whatever the account’s list says', async () => {
  const here = { kind: 'desktop', connected: true, messagesEnabled: false, label: 'Here', machineId: 'id' };
  const { shows } = await open(<ComputersSection />, {
    getTambMachines: () => ({ machines: [{ ...here, isCurrent: true }], currentMachineRemoved: false }),
    getLocalToolPermission: () => 'always',
    getTeamMemberPolicy: () => null,
  });
  await shows('Always allow');
});

test('if traffic routing needs an update of the box, it is offered, but not while the box sleeps', async () => {
  const { host, shows } = await open(<EgressRoutingCard />, {});
  host.emit('egress-tunnel-enabled-changed', true);
  host.emit('box-host-phase-changed', { phase: 'asleep' });
  host.coordinatorOf('ada').tell('box-state', {
    runState: 'running',
    isRecreateInFlight: false,
    isImageUpdateAvailable: true,
    hostVersion: null,
    diskPressure: 'none',
    updatedAtMs: 1,
  });
  await shows('waiting for Orvo Bot');
  host.emit('box-host-phase-changed', { phase: 'settled' });
  await shows('to enable local traffic routing');
});

test('each Messages switch changes only its own capability, and a recipient can be removed', async () => {
  const saved: Args[] = [];
  const everybody = [
    { recipient: '+1555', recipientName: 'Bo', grantedAtMs: 1 },
    { recipient: '+1666', grantedAtMs: 2 },
  ];
  const { press, shows, page } = await open(<MessagesSection />, {
    getCurrentMachineMessagesEnabled: () => true,
    getMessagesCapabilities: () => ({ read: true, send: false }),
    setMessagesCapabilities: (wanted) => saved[saved.push(wanted) - 1],
    checkMessagesPermissions: () => ({ fullDiskAccess: true, automation: 'not-asked', contacts: 'granted' }),
    getLocalToolActionGrant: () => ({ granted: false }),
    listMessagesAllowedRecipients: () => everybody,
    revokeMessagesAllowedRecipient: ({ recipient }) => everybody.filter((one) => one.recipient !== recipient),
  });
  await shows('Full Disk Access');
  expect(page.textContent).not.toContain('Send Without Asking');
  await press('Send Messages');
  await shows('Allow Automation');
  expect(saved).toEqual([{ read: true, send: true }]);

  await press('2 people');
  await press('Remove Bo');
  await shows('1 person');
  expect(page.textContent).toContain('+1666');
});

test('an account without Messages doesn’t see its section', async () => {
  const pane = (
    <>
      <MessagesSection />
      <p>The rest</p>
    </>
  );
  const { client, page, shows } = await open(pane, {}, {});
  await vi.waitUntil(() => client.featureGateSnapshot.snapshots.get().gates);
  await shows('The rest');
  expect(page.textContent).toBe('The rest');
});

test('a standard macOS account is told to ask an admin, and a failure to open the settings is shown', async () => {
  const { press, shows } = await open(<ComputerUseSection />, {
    readComputerUsePermissions: () => ({
      accessibility: true,
      screenRecording: false,
      macAccount: 'standard',
    }),
    listComputerUseAllowedApps: () => [],
    openComputerUsePermissionSettings() {
      throw new EdgeCallFailure({ code: 'settings/unopened', detail: '' });
    },
  });
  await shows('ask an admin of this Mac');
  await press('Open settings');
  await shows("Couldn't open System Settings. Try again.");
});
