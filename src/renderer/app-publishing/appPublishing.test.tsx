import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { PublishProposal } from '../../contracts/coordinator/cloudAgents.ts';
import { realClock } from '../../foundation/clock.ts';
import { pageTexts } from '../../foundation/messages/pageTexts.ts';
import { createTexts } from '../../foundation/messages/texts.ts';
import { mergeSecrets } from '../client/cloud-agents/useCloudAgentAppSecrets.ts';
import { openTestClient } from '../client/testing/testClient.ts';
import { createTestHost } from '../client/testing/testHost.ts';
import { TambClientProvider } from '../client/useClient.tsx';
import { AppProposals } from './AppProposals.tsx';
import { decisionNoteOf, listedAppStatusOf, statusLabelOf, stepsOf } from './publishStatus.ts';
import { changesOf } from './useDecision.ts';

const englishTexts = createTexts([pageTexts]);
const proposal: PublishProposal = {
  id: 'p',
  bcId: 'run',
  slug: 'shop',
  visibility: 'private',
  status: 'pending',
};

test('repeated presses publish once, also after leaving the page, and a failed publish can be retried', async () => {
  const host = createTestHost();
  const { answers } = host.coordinatorOf('ada');
  let list = [proposal];
  const asked: unknown[] = [];
  const held = Promise.withResolvers<void>();
  answers.getCloudAgentPublishProposals = () => ({ kind: 'listed', proposals: list });
  answers.confirmCloudAgentPublishProposal = async (args) => {
    if (asked.push(args) === 1) {
      await held.promise;
      throw new Error('the line broke');
    }
    list = [{ ...proposal, status: 'published', publish: { step: 'ready' } }];
    return { kind: 'accepted' };
  };
  const { client } = await openTestClient(host, realClock);
  const page = document.body.appendChild(document.createElement('div'));
  const root = createRoot(page);
  onTestFinished(() => {
    root.unmount();
    page.remove();
  });
  const show = () =>
    root.render(
      <TambClientProvider client={client}>
        <AppProposals bcId="run" />
      </TambClientProvider>,
    );
  show();
  const publish = () => [...page.querySelectorAll('button')].find((one) => one.textContent === 'Publish');
  const press = async () => (await vi.waitUntil(() => publish())).click();
  await press();
  publish()?.click();
  root.render(null);
  await vi.waitUntil(() => !publish());
  show();
  await press();
  held.resolve();
  await vi.waitFor(() => expect(page.querySelector('[role="alert"]')?.textContent).toMatch(/Try again/));
  await press();
  await vi.waitFor(() => expect(page.textContent).toContain('Live'));
  const sent = { bcId: 'run', proposalId: 'p', slug: '' };
  expect(asked).toEqual([sent, sent]);
});

test.each([
  ['nothing was changed', {}, {}, { slug: '' }],
  ['another name', {}, { slug: ' prints ' }, { slug: 'prints' }],
  ['other users', {}, { visibility: 'team' as const }, { slug: '', visibility: 'team' }],
  ['an update keeps both', { isUpdate: true }, { slug: 'x', visibility: 'public' as const }, { slug: '' }],
])('what a publish sends: %s', (_name, own, edits, sent) => {
  const { slug, visibility } = proposal;
  expect(changesOf({ ...proposal, ...own }, { slug, visibility, ...edits })).toEqual(sent);
});

test.each([
  [undefined, 'pending pending pending'],
  ['unknown', 'pending pending pending'],
  ['polishing', 'pending pending pending'],
  ['building', 'done current pending'],
  ['failed', 'failed pending pending'],
  ['ready', 'done done done'],
])('the steps at %s', (step, states) => {
  expect(
    stepsOf(step)
      .map(({ state }) => state)
      .join(' '),
  ).toBe(states);
});

const at = (step: string | undefined, more: Partial<PublishProposal> = {}): Partial<PublishProposal> => ({
  status: 'published',
  publish: step === undefined ? {} : { step },
  ...more,
});
const offline = { status: 'published' as const, publish: { step: 'ready', unpublished: true } };
test.each<[Partial<PublishProposal>, string | undefined, string, string | null]>([
  [{}, undefined, 'Not published yet', null],
  [{ status: 'confirming', isAutomatic: true }, 'Updating…', 'Publishing…', null],
  [
    { status: 'dismissed', decidedVia: 'superseded' },
    'Superseded',
    'Not published',
    "A newer version was published, so this older update can't be applied",
  ],
  [at('ready', { url: 'https://shop.example/x' }), 'Live', 'shop.example · Only you', null],
  [at('ready', { decidedVia: 'portal' }), 'Live', 'Only you', 'Published on the web portal'],
  [at('building'), 'Publishing… · Building', 'Publishing… · Building', null],
  [at('polishing', { isAutomatic: true }), 'Updating…', 'Publishing…', expect.stringMatching(/^Applied/)],
  [at('failed'), 'Failed', 'Failed', 'The publish failed'],
  [offline, 'Unpublished', 'Unpublished', null],
])('what is shown of a proposal with %j', (more, label, listed, note) => {
  const shown = { ...proposal, ...more };
  expect(statusLabelOf(shown, englishTexts)?.label).toBe(label);
  expect(listedAppStatusOf(shown, englishTexts).text).toBe(listed);
  expect(decisionNoteOf(shown, englishTexts)).toEqual(note);
});

test('a secret counts as set only when the run says so', () => {
  const asked = [{ name: 'MAIL', isSet: true }, { name: 'PAY' }];
  expect(mergeSecrets(asked, [{ name: 'PAY', isSet: true }, { name: 'OLD' }])).toEqual([
    { name: 'MAIL', isSet: false },
    { name: 'PAY', isSet: true },
  ]);
});
