import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { postedDraftOf } from '../../client/entries/draftEntry.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { EmailDraftCard } from './email/EmailDraftCard.tsx';
import { IMessageDraftCard } from './text/IMessageDraftCard.tsx';
import { rowInteractions } from '../../chat/entry-views/testing/rowInteractions.ts';

const mac = {
  machineId: 'mac',
  label: 'Studio',
  kind: 'desktop',
  isCurrent: true,
  connected: true,
  messagesEnabled: true,
};

function Card({ entry }: { entry: SendMessageEntry }) {
  const posted = postedDraftOf(entry);
  if (posted?.type === 'email-draft') return <EmailDraftCard entry={entry} posted={posted} />;
  return posted?.type === 'imessage-draft' && <IMessageDraftCard entry={entry} posted={posted} />;
}

/** The real client and card on a Mac that is ready. */
async function openOnMac(first: SendMessageEntry, mailGrant = 'ready') {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Macintosh');
  const host = createTestHost();
  const approvals = new Map<unknown, unknown>();
  const record = ({ approvalId, ...approval }: Record<string, unknown>) =>
    void approvals.set(approvalId, approval);
  const retire = ({ approvalId }: Record<string, unknown>) => void approvals.delete(approvalId);
  Object.assign(host.handlers, {
    getTambMachines: () => ({ machines: [mac], currentMachineRemoved: false }),
    getCurrentMachineMessagesEnabled: () => true,
    getMacMailSendEnabled: () => true,
    getMessagesAppIcon: () => null,
    readDeviceToolPermission: ({ toolId }: { toolId: string }) => (toolId === 'mail' ? mailGrant : 'ready'),
    getMessagesCapabilities: () => ({ read: true, send: true }),
    checkMessagesPermissions: () => ({ fullDiskAccess: true, automation: 'granted', contacts: 'granted' }),
    recordLocalToolApproval: record,
    recordMacMailSendApproval: record,
    retireLocalToolApproval: retire,
    retireMacMailSendApproval: retire,
  });
  const { agentId, answers } = host.coordinatorOf('ada');
  const { client } = await openTestClient(host, createManualClock());
  const page = document.createElement('div');
  const root = createRoot(page);
  onTestFinished(() => root.unmount());
  function show(entry: SendMessageEntry) {
    const interactions = rowInteractions({ agentId, resolveEntry: () => entry });
    root.render(
      <TambClientProvider client={client}>
        <ToastProvider>
          <TranscriptInteractionsProvider interactions={interactions}>
            <Card entry={entry} />
          </TranscriptInteractionsProvider>
        </ToastProvider>
      </TambClientProvider>,
    );
  }
  show(first);
  const pressSend = async () =>
    (
      await vi.waitUntil(() =>
        [...page.querySelectorAll('button')].find(
          (button) => button.textContent === 'Send' && !button.matches(':disabled, [aria-disabled="true"]'),
        ),
      )
    ).click();
  return { page, approvals, answers, show, pressSend };
}

const letter = { from: 'me@a.test', to: ['bo@a.test'], cc: [], subject: 'Hi', body: 'Come.' };

test.each([
  {
    fields: { message: { type: 'imessage-draft', draft: { to: '+1555', chatId: 'chat7', body: 'Come.' } } },
    approval: { machineId: 'mac', action: 'send-imessage', target: 'chat7\nStay.' },
    namedIn: 'draft',
  },
  {
    fields: {
      message: { type: 'email-draft', draft: letter },
      draftRoute: { platform: 'email', macMail: { machineId: 'mac' } },
    },
    approval: { machineId: 'mac', input: { ...letter, body: 'Stay.' } },
    namedIn: 'macMail',
  },
])(
  '$fields.message.type: the edited text is approved for its send, and for no longer',
  async ({ fields, approval, namedIn }) => {
    const entry: SendMessageEntry = { kind: 'send-message', id: 'e', ...fields };
    const { page, approvals, answers, show, pressSend } = await openOnMac(entry);
    const body = await vi.waitUntil(() => page.querySelector<HTMLTextAreaElement>('[aria-label="Message"]'));
    body.value = 'Stay.';
    body.dispatchEvent(new InputEvent('input', { bubbles: true }));

    answers.sendDraft = () => ({ accepted: false });
    await pressSend();
    await vi.waitUntil(() => page.querySelector('[role="alert"]'));
    expect(approvals.size).toBe(0);

    const sent = Promise.withResolvers<Record<string, unknown>>();
    answers.sendDraft = (args) => {
      sent.resolve(args);
      return { accepted: true };
    };
    await pressSend();
    const args = await sent.promise;
    const [approvalId] = approvals.keys();
    expect(args).toMatchObject({ draft: { draft: { body: 'Stay.' } } });
    expect(args[namedIn]).toMatchObject({ machineId: 'mac', approvalId });
    expect([...approvals.values()]).toEqual([approval]);

    // Accepted, and then not delivered.
    show({ ...entry, draftSendError: 'mac_offline' });
    await vi.waitUntil(() => approvals.size === 0);
    expect(page.querySelector('[role="alert"]')?.textContent).toContain('Your Mac');
  },
);

test.each([
  ['ready', 'Sends from Mail on this Mac'],
  ['denied', 'Opens in Mail for you to send'],
])('with Mail’s permission %s, an email says "%s"', async (grant, note) => {
  const draftRoute = { platform: 'email', macMail: { machineId: 'mac' } };
  const message = { type: 'email-draft', draft: letter };
  const { page } = await openOnMac({ kind: 'send-message', id: 'e', message, draftRoute }, grant);
  await vi.waitUntil(() => page.textContent?.includes(note));
});
