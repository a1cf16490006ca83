import { describe, expect, test } from 'vitest';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import {
  answerKeyOf,
  type LocalAnswerKind,
  type LocalAnswerValues,
} from '../../client/answers/answerKinds.ts';
import { createLocalAnswersStore } from '../../client/answers/localAnswers.ts';
import { restoreDraftEdits } from './restoreDraftEdits.ts';
import { createHighlightPhases } from './revision/highlightPhases.ts';
import { draftEditAlignmentOf } from './revision/revisedDraft.ts';
import { slackLinksOf } from './slack/slackLinks.ts';
import { markdownOfSlack } from '../../client/entries/slackMarkup.ts';
import { macReadinessOf, type ReadinessFacts } from './text/readiness.ts';

const entryOf = (type: string, draft: object, fields: Partial<SendMessageEntry> = {}): SendMessageEntry => ({
  kind: 'send-message',
  id: 'e',
  message: { type, draft },
  ...fields,
});
const letter = { from: 'me@a.test', to: ['bo@a.test'], subject: 'Hi', body: 'Come.' };
const email = (route: object = {}) =>
  entryOf('email-draft', letter, { draftRoute: { platform: 'email', ...route } });
const meeting = (draft: object = {}) =>
  entryOf('meeting-chat-draft', { meetingId: 'm', body: 'Hi', conversation: [], ...draft });

describe('what a send carries', () => {
  function restored(entry: SendMessageEntry, given: Partial<LocalAnswerValues>) {
    const answers = createLocalAnswersStore();
    for (const [kind, value] of Object.entries(given))
      answers.record(kind as LocalAnswerKind, { agentId: 'b', entryId: answerKeyOf('', 'e') }, value);
    return restoreDraftEdits(entry, answers, { agentId: 'b', sessionId: '', signatureRemovable: true });
  }

  test.each<[string, SendMessageEntry, Partial<LocalAnswerValues>]>([
    ['an e-mail with a file', email({ attachments: [{ path: '/a', filename: 'a' }] }), {}],
    ['an e-mail whose files can’t be shown', email({ attachments: [{ path: '/a' }] }), {}],
    ['an e-mail through a Mac', email({ macMail: { machineId: 'mac' } }), {}],
    ['an e-mail without a recipient', email(), { 'draft-email-edits': { to: ' , ' } }],
    [
      'a recipient with a direction character',
      email(),
      { 'draft-email-edits': { cc: 'bo@a.test\u202Etset.live' } },
    ],
    ['an address that poses as a name', email(), { 'draft-email-edits': { to: 'bo@a.test <eve@b.test>' } }],
    ['a blanked Slack message', entryOf('slack-draft', { target: '#a', body: 'Hi' }), { 'draft-body': '  ' }],
    ['a meeting text that is too long', meeting(), { 'draft-body': 'x'.repeat(4097) }],
    ['a text message', entryOf('imessage-draft', { to: '+1', body: 'Hi' }), {}],
  ])('nothing for %s', (_, entry, given) => expect(restored(entry, given)).toBeNull());

  test('an e-mail as edited, with the removal of its signature', () => {
    const edits = {
      to: '"Doe, Jo" <jo@a.test>; cy@a.test',
      body: 'Stay.',
      removedSignatureHtml: '<b>Me</b>',
    };
    expect(restored(email({ signatureHtml: '<b>Me</b>' }), { 'draft-email-edits': edits })).toEqual({
      draft: {
        type: 'email-draft',
        draft: { ...letter, to: ['"Doe, Jo" <jo@a.test>', 'cy@a.test'], cc: [], body: 'Stay.' },
      },
      shownSignatureHtml: '',
    });
    expect(
      restored(email({ signatureHtml: '<i>New</i>' }), { 'draft-email-edits': edits })?.shownSignatureHtml,
    ).toBe('<i>New</i>');
  });

  test('only a meeting message to everyone is marked as internal', () => {
    const body = 'x'.repeat(4096);
    const given = { 'draft-mark-internal': true, 'draft-body': body };
    expect(restored(meeting(), given)?.draft).toEqual({
      type: 'meeting-chat-draft',
      draft: { meetingId: 'm', body },
      markInternal: true,
    });
    expect(restored(meeting({ privateTo: 0 }), given)?.draft).toEqual({
      type: 'meeting-chat-draft',
      draft: { meetingId: 'm', body, privateTo: 0 },
    });
  });
});

describe('the marks of a revision', () => {
  const prompt: TranscriptEntry = { kind: 'message', id: 'u', role: 'user', content: '' };
  const to = (target: string, body: string) =>
    entryOf('slack-draft', { target, body }, { id: target + body });
  function marked(...entries: TranscriptEntry[]) {
    const segments = draftEditAlignmentOf(entries, entries.at(-1)!);
    return (
      segments?.map(({ op, text }) => ({ same: text, added: `[${text}]`, removed: '' })[op]).join('') ?? null
    );
  }
  const long = (first: string) =>
    `${first} ${Array.from({ length: 1100 }, (_, index) => `w${index}`).join(' ')} ${first}`;

  test.each<[string, TranscriptEntry[], string | null]>([
    [
      'one word',
      [to('a', 'Come on Friday.'), prompt, to('a', 'Come early on Friday.')],
      'Come [early ]on Friday.',
    ],
    [
      'two places',
      [to('a', 'So come on Friday by noon, Bo'), prompt, to('a', 'Do come on Monday by noon, Bo')],
      '[Do] come on [Monday] by noon, Bo',
    ],
    ['a sibling of the same turn', [to('a', 'Come on Friday.'), to('b', 'Come on Monday.')], null],
    ['another text', [to('a', 'Come on Friday.'), prompt, to('a', 'The tap is mended.')], null],
    ['nothing new', [to('a', 'Come early on Friday.'), prompt, to('a', 'Come on Friday.')], null],
    ['no words', [to('a', '…'), prompt, to('a', '… !')], null],
    [
      'equals, told apart by recipient',
      [to('a', 'Hi Al, come now'), to('b', 'Hi Bo, come soon'), prompt, to('b', 'Hi Al, come soon')],
      'Hi [Al], come soon',
    ],
    [
      'equals for one recipient',
      [to('a', 'Come on Friday'), to('a', 'Come on Sunday'), prompt, to('a', 'Come on Monday')],
      null,
    ],
    ['too long to compare', [to('a', long('a')), prompt, to('a', long('b'))], null],
  ])('%s', (_, entries, want) => expect(marked(...entries)).toBe(want));

  test.each([
    [false, 'fading'],
    [true, 'done'],
  ])('show once; with reduced motion %s they are then %s', async (isReduced, next) => {
    const clock = createManualClock();
    const phases = createHighlightPhases({ clock, prefersReducedMotion: () => isReduced });
    phases.see('k');
    await clock.advance(6000);
    expect(phases.store.get().get('k')).toBe(next);
    await clock.advance(400);
    phases.see('k');
    expect(phases.store.get().get('k')).toBe('done');
  });
});

test.each([
  ['*bold* _so_ 2*3*4', String.raw`**bold** *so* 2\*3\*4`],
  ['<@U1> <@U2|boss>', String.raw`\@Bo \@U2`],
  ['<x:evil|your bank>', String.raw`your bank \(x\:evil\)`],
  ['![](x) &lt;b&gt;', String.raw`\!\[\]\(x\) \<b\>`],
])('Slack markup %s hides nothing', (body, markdown) =>
  expect(markdownOfSlack(body, { U1: 'Bo' })).toBe(markdown),
);

test('Slack links are built only from valid Slack ids', () => {
  const route = { channelId: '../x', threadTs: '17.05' };
  const conversationUrl = 'https://slack.com/archives/C123';
  expect(slackLinksOf({ route })).toEqual({});
  expect(slackLinksOf({ route, verified: { teamId: 'x', conversationId: 'C123' } })).toEqual({
    conversationUrl,
  });
  expect(slackLinksOf({ route, verified: { conversationId: 'C123', thread: 'Tap' } }).threadUrl).toBe(
    `${conversationUrl}/p1705`,
  );
});

const mac = {
  machineId: 'mac',
  label: 'Mac',
  kind: 'desktop',
  isCurrent: true,
  connected: true,
  messagesEnabled: true,
} as const;

test.each<[Partial<ReadinessFacts>, string]>([
  [{}, 'ready'],
  [{ hasMessages: false, isGroupUnconfirmed: true }, 'not-on-mac'],
  [{ machines: [{ ...mac, connected: false }] }, 'mac-offline'],
  [{ isMessagesOn: false, isSendingOn: undefined }, 'messages-off'],
  [{ isSendingOn: undefined, automation: 'denied' }, 'checking'],
  [{ isSendingOn: undefined, readFailed: true }, 'read-failed'],
  [{ automation: 'denied' }, 'automation-missing'],
])('a Mac with %o is %s', (facts, kind) => {
  const ready = {
    hasMessages: true,
    isGroupUnconfirmed: false,
    machines: [mac],
    isMessagesOn: true,
    isSendingOn: true,
    automation: 'granted',
    readFailed: false,
  };
  expect(macReadinessOf({ ...ready, ...facts }).kind).toBe(kind);
});
