import type { PostedDraftOf } from './draftEntry.ts';

const MENTION = /<([@#])([^<>|\s]+)(?:\|[^<>\n]*)?>/g;

export interface SlackMentions {
  /** Has names where the message has ids. */
  toNames(message: string): string;
  /** What was edited, as Slack takes it. */
  toIds(text: string): string;
}

/** Lets people read and edit a Slack draft's own text without meeting the ids of those whom it mentions. */
export function slackMentionsOf({
  draft: { body },
  verified: { names = {} } = {},
}: Pick<PostedDraftOf<'slack-draft'>, 'draft' | 'verified'>): SlackMentions {
  const written = new Map<string, string>();
  const toNames = (message: string) =>
    message.replace(MENTION, (mention, sign: string, id: string) =>
      Object.hasOwn(names, id) ? sign + names[id] : mention,
    );
  for (const [mention] of body.matchAll(MENTION))
    if (toNames(mention) !== mention) written.set(toNames(mention), mention);
  if (written.size === 0) return AS_WRITTEN;

  // The longest first, for one name may begin another.
  const forms = [...written.keys()]
    .toSorted((a, b) => b.length - a.length)
    .map((name) => name.replace(/[\\^$.*+?()[\]{}|/]/g, String.raw`\$&`));
  const name = new RegExp(String.raw`(?:${forms.join('|')})(?![\p{L}\p{N}])`, 'gu');
  const toIds = (text: string) => text.replace(name, (found) => written.get(found) ?? found);
  // Of two people with one name, an edited message could otherwise reach the wrong one.
  return toIds(toNames(body)) === body ? { toNames, toIds } : AS_WRITTEN;
}

const AS_WRITTEN: SlackMentions = { toNames: (message) => message, toIds: (text) => text };
