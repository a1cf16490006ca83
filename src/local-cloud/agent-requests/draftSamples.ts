import { type Identity, nameOf } from '../world/accounts.ts';

/** A draft's message, and further fields of its entry. */
export type DraftSample = { message: Record<string, unknown> } & Record<string, unknown>;

const body = 'Could you come on Friday morning instead, any time before noon? The tap can wait a day.';
export const letterTo = (
  name: string,
  { email: from, firstName }: Identity,
  fields: Record<string, unknown> = {},
) => ({
  type: 'email-draft',
  draft: {
    from,
    to: [`${name.toLowerCase()}.parry@example.test`],
    cc: [],
    subject: 'Friday instead of Thursday?',
    body: `Hello ${name},\n\n${body}\n\nThank you,\n${firstName}`,
    ...fields,
  },
});

const text = {
  message: { type: 'imessage-draft', draft: { to: '+44 1632 960001', recipientName: 'Gwyn Parry', body } },
};
const meeting = { meetingId: 'meeting-1', meetingTitle: 'House meeting', body };

/** What a Bot of this user writes. */
export const draftSamplesOf = (user: Identity) =>
  ({
    email: { message: letterTo('Gwyn', user) },
    reply: {
      message: letterTo('Gwyn', user, {
        cc: ['"Parry, Carys" <carys@example.test>'],
        subject: 'Re: The kitchen tap',
      }),
      draftRoute: {
        platform: 'email',
        sendingAddresses: [user.email, 'office@harbour-street.test'],
        signatureHtml: `<div><b>${nameOf(user)}</b><br><a href="https://example.test">Harbour Street</a><script>window.wasAttacked = true</script></div>`,
      },
      draftRouteVerified: { platform: 'email', replyTo: 'The kitchen tap' },
    },
    mac: {
      message: letterTo('Gwyn', user),
      draftRoute: { platform: 'email', macMail: { machineId: 'studio-mac', machineLabel: 'Studio Mac' } },
    },
    hostile: {
      message: letterTo('Gwyn', user, {
        to: [
          ...Array.from({ length: 9 }, (_, index) => `neighbour${index + 1}@example.test`),
          'gwyn@example.test\u202Etset.live',
        ],
        body: `${body}\u200B\u{E0041}`,
      }),
    },
    slack: {
      message: {
        type: 'slack-draft',
        draft: {
          workspace: 'Harbour Street',
          target: '#repairs',
          body: `<@U0GWYN> ${body.replace('Friday', '*Friday*')}`,
        },
      },
      draftRoute: { platform: 'slack', channelId: 'C0REPAIRS' },
      draftRouteVerified: { platform: 'slack', conversationId: 'C0REPAIRS', names: { U0GWYN: 'Gwyn' } },
    },
    meeting: { message: { type: 'meeting-chat-draft', draft: meeting } },
    private: {
      message: {
        type: 'meeting-chat-draft',
        draft: { ...meeting, privateTo: '7', recipientName: 'Gwyn Parry' },
        autoReviewNotices: [
          {
            kind: 'changed',
            rule: { source: 'user', text: 'Ask before posting in meetings, also in private' },
            replaces: 'Ask before posting in meetings',
          },
          { kind: 'allowed', rule: { source: 'user', text: 'Reading the chat of my meetings' } },
        ],
      },
    },
    text,
    imessage: text,
  }) satisfies Record<string, DraftSample>;
