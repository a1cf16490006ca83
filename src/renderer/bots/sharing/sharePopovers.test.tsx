import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { typeInto } from '../../../foundation/page/testing/typeInto.ts';
import type { SlackChannel } from '../../../contracts/host/botAccess.ts';
import { realClock } from '../../../foundation/clock.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { blankRow } from '../../client/roster/agentRow.ts';
import type { BotSharing } from '../../client/sharing/botSharing.ts';
import type { SlackShareView } from '../../client/sharing/slackSharing.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost, type TestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { usePublishInterruption, useShareInterruption } from './interruption.ts';
import { BotShareInvites } from './personal-access/BotShareInvites.tsx';
import { SlackDrawer } from './team-access/SlackDrawer.tsx';

async function open(view: ReactNode, handlers: TestHost['handlers']) {
  const host = createTestHost();
  Object.assign(host.handlers, { reportBotShare: () => null }, handlers);
  const { client } = await openTestClient(host, realClock);
  const page = document.body.appendChild(document.createElement('div'));
  const root = createRoot(page);
  onTestFinished(() => {
    root.unmount();
    page.remove();
  });
  root.render(
    <TambClientProvider client={client}>
      <ToastProvider>{view}</ToastProvider>
    </TambClientProvider>,
  );
  const button = (name: string) =>
    [...page.querySelectorAll('button')].find(
      (one) => (one.getAttribute('aria-label') ?? one.textContent) === name,
    );
  return {
    client,
    page,
    button,
    tell: host.coordinatorOf('ada').tell,
    shows: (words: string) => vi.waitFor(() => expect(page.textContent).toContain(words)),
    press: async (name: string) => (await vi.waitUntil(() => button(name))).click(),
    async type(value: string) {
      await typeInto(await vi.waitUntil(() => page.querySelector('input')), value);
    },
  };
}

test('a refused invite keeps its address, and a revoked one loses its link', async () => {
  const copied: string[] = [];
  vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(async (link) => void copied.push(link));
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    copied.push(await (await item!.getType('text/plain')).text());
  });
  const invite = { email: 'kim@a.test', createdAtMs: 1, expiresAtMs: 0, lastSharedAtMs: 1 };
  const asked: unknown[] = [];
  let invites: (typeof invite)[] = [];
  const { type, press, shows } = await open(<BotShareInvites agent={blankRow('wren')} serverId="record" />, {
    listOrvoBotAgentInvites: () => ({ invites, capUsage: { used: invites.length, limit: 2 } }),
    createOrvoBotAgentInvite({ email, sendEmail }) {
      if (asked.push([email, sendEmail]) === 1) return { kind: 'rate_limited' };
      invites = [invite];
      return { kind: 'created', invite, inviteUrl: `link-${asked.length}`, inviteEmailSent: sendEmail };
    },
    revokeOrvoBotAgentInvite: () => void (invites = []),
  });
  await type(' Kim@a.test');
  await press('Invite');
  await shows('too many invites');
  await press('Try again');
  await press('Copy the invite link for kim@a.test');
  await shows('1 invite left');
  await press('Revoke the invite to kim@a.test');
  await shows('2 invites left');
  await type('kim@a.test');
  await press('Copy link');
  await vi.waitFor(() => expect(copied).toEqual(['link-2', 'link-3']));
  expect(asked).toEqual([true, true, false].map((sendEmail) => ['kim@a.test', sendEmail]));
});

test('an accepted invite disappears from the open list', async () => {
  const invite = { email: 'kim@a.test', createdAtMs: 1, expiresAtMs: 0, lastSharedAtMs: 1 };
  let invites: (typeof invite)[] = [];
  const view = <BotShareInvites agent={blankRow('wren')} serverId="record" />;
  const { type, press, button, tell } = await open(view, {
    listOrvoBotAgentInvites: () => ({ invites, capUsage: null }),
    createOrvoBotAgentInvite() {
      invites = [invite];
      return { kind: 'created', invite, inviteUrl: 'link', inviteEmailSent: true };
    },
  });
  await type('kim@a.test');
  await press('Invite');
  await vi.waitUntil(() => button('Revoke the invite to kim@a.test'));
  invites = [];
  tell('server-roster-changed', { kind: 'agent', agentId: 'wren' });
  await vi.waitUntil(() => !button('Revoke the invite to kim@a.test'));
});

test('adding one person to an unpublished Bot warns that the others on its list get in too', async () => {
  const ines = { userId: 2, name: 'Ines', email: '', avatarSrc: null };
  const print = { name: 'Harbour print', teamId: 8, iconSrc: null, role: 'collaborator' } as const;
  const details: Parameters<typeof useShareInterruption>[2] = {
    everyone: { teamName: 'Studio', label: 'Studio', iconSrc: null },
    organization: null,
    candidates: { people: [ines], groups: [], teams: [], organization: null },
    reach: { kind: 'private' },
    members: [{ kind: 'other-team', ...print }],
  };
  const AddInes = () => {
    const availability = { isSharedThroughTeamCopy: false } as BotSharing['availability'];
    const { alertFor } = useShareInterruption(blankRow('wren'), { availability }, details);
    const principal = { kind: 'person', userId: 2 } as const;
    const ask = alertFor({ kind: 'add', principal, role: 'collaborator' }, { kind: 'person', person: ines });
    return <button onClick={() => void ask?.()}>Add</button>;
  };
  const page = await open(<AddInes />, {});
  await page.press('Add');
  const { request } = await vi.waitUntil(() => page.client.alert.shown.get());
  expect(request).toMatchObject({
    title: 'Share this Bot with Ines?',
    description: expect.stringContaining('people on its list'),
  });
});

test.each([
  ['the team', [], undefined],
  ['the organization', [{ principal: { kind: 'organization' } }], 'Share ada with Harbour Group?'],
])('whether publishing a Bot without files or secrets to %s asks first', async (_, entries, question) => {
  const published = vi.fn();
  const Publish = () => {
    const ask = usePublishInterruption('bot-of-ada');
    return <button onClick={() => void ask().then(published)}>Publish</button>;
  };
  const crossTier = { organization: { name: 'Harbour Group', iconPhoto: null }, teams: [] };
  const page = await open(<Publish />, {
    getOrvoBotAgentAccess: () => ({ entries, teamRowOn: true, crossTier }),
    listOrvoBotAgentFiles: () => ({ files: [] }),
    listOrvoBotSecrets: () => [],
    listTeamBotVaultLogins: () => [],
    getOrvoBotAgentPlugins: () => ({ plugins: [] }),
  });
  await vi.waitUntil(() => page.client.roster.agentNow('bot-of-ada'));
  await page.press('Publish');
  await vi.waitUntil(() => published.mock.calls.length > 0 || page.client.alert.shown.get());
  expect(page.client.alert.shown.get()?.request.title).toBe(question);
});

const channelOf = (name: string): SlackChannel => ({
  channelId: `id-${name}`,
  name,
  isPrivate: false,
  botIsMember: true,
});
const slack: SlackShareView = {
  workspaceName: 'Harbour',
  isWorkspaceShared: true,
  reachesWorkspace: true,
  channels: [channelOf('design')],
  memberChannelCount: 1,
  isEditable: true,
};

test('a failed add keeps the Slack channel’s typed name, and removing the workspace asks first', async () => {
  const onChange = vi.fn(async () => false);
  const slackChannels = ['design', 'desk'].map(channelOf);
  const { client, page, type, press, button } = await open(
    <SlackDrawer view={slack} serverId="record" onChange={onChange} onBack={() => {}} />,
    { getOrvoBotAgentAccess: () => ({ candidates: { people: [], groups: [], teams: [], slackChannels } }) },
  );
  await type('#des');
  await press('Add #desk');
  await press('Remove Harbour');
  const question = await vi.waitUntil(() => client.alert.shown.get());
  expect(onChange).toHaveBeenCalledOnce();
  question.answer(true);
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledTimes(2));
  expect(button('Add #design')).toBeUndefined();
  expect(onChange.mock.calls).toEqual([
    [{ kind: 'add-channel', channelId: 'id-desk' }, [channelOf('desk')]],
    [{ kind: 'unshare-workspace' }],
  ]);
  expect(page.querySelector('input')?.value).toBe('#des');
});

test('after adding a channel, the next name can be typed while the first is still being saved', async () => {
  const saving = Promise.withResolvers<boolean>();
  const { page, type, press } = await open(
    <SlackDrawer view={slack} serverId="record" onChange={() => saving.promise} onBack={() => {}} />,
    {
      getOrvoBotAgentAccess: () => ({
        candidates: { people: [], groups: [], teams: [], slackChannels: [channelOf('desk')] },
      }),
    },
  );
  await type('desk');
  await press('Add #desk');
  const field = page.querySelector('input')!;
  expect([document.activeElement, field.selectionStart, field.selectionEnd]).toEqual([field, 0, 4]);
  await type('news');
  saving.resolve(true);
  await new Promise((resolve) => setTimeout(resolve));
  expect(field.value).toBe('news');
});

test('people who may not edit the Slack sharing can only go back', async () => {
  const view = { ...slack, isEditable: false };
  const { page, shows } = await open(
    <SlackDrawer view={view} serverId="record" onChange={vi.fn()} onBack={() => {}} />,
    {},
  );
  await shows('#design');
  expect(page.querySelectorAll('button, input')).toHaveLength(1);
});
