import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { postedDraftOf } from './draftEntry.ts';

const TOKEN = new RegExp(
  [
    '```(?<block>[^]+?)```',
    '`(?<code>[^`\\n]+)`',
    String.raw`<(?<target>[^<>|\s]+)(?:\|(?<label>[^<>\n]*))?>`,
    String.raw`(?<![\p{L}\p{N}])(?<sign>[*_~])(?<styled>\S(?:[^\n]*?\S)??)\k<sign>(?![\p{L}\p{N}])`,
    '(?<quote>^(?:>|&gt;) ?)',
  ].join('|'),
  'gmu',
);
const SIGNS: Readonly<Record<string, string>> = { '*': '**', _: '*', '~': '~~' };

const decoded = (text: string) =>
  text.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&amp;', '&');
/** Markdown that isn't Slack markup shows as it is written. */
const literal = (text: string) =>
  decoded(text)
    .replace(/[!-/:-@[-`{-~]/g, '\\$&')
    .replace(/\n(?!\n)/g, '  \n');

/** A Slack message as markdown that shows all of it. `names` are of the people and channels that it mentions. */
export function markdownOfSlack(body: string, names: Readonly<Record<string, string>> = {}): string {
  let markdown = '';
  let end = 0;
  for (const { 0: found, index, groups = {} } of body.matchAll(TOKEN)) {
    markdown += literal(body.slice(end, index));
    end = index + found.length;
    const { block, code, target, label, sign = '', styled } = groups;
    if (block) markdown += `\n\`\`\`\n${decoded(block).replace(/^\n|\n$/g, '')}\n\`\`\`\n`;
    else if (code) markdown += `\`${decoded(code)}\``;
    else if (target) markdown += literal(referenceOf(target, label, names));
    else if (styled) markdown += `${SIGNS[sign]}${markdownOfSlack(styled, names)}${SIGNS[sign]}`;
    else markdown += '> ';
  }
  return markdown + literal(body.slice(end));
}

/** A label never stands in for the address or the person behind it: the Bot wrote both. */
function referenceOf(
  target: string,
  label: string | undefined,
  names: Readonly<Record<string, string>>,
): string {
  const [kind, id] = [target.charAt(0), target.slice(1)];
  if (kind === '@' || kind === '#') return kind + (Object.hasOwn(names, id) ? names[id] : id);
  if (kind === '!') return `@${id}`;
  return label && label !== target ? `${label} (${target})` : target;
}

/** The message that a Slack draft would send, as its card shows it. Null for any other entry. */
export function slackDraftMarkdownOf(entry: TranscriptEntry): string | null {
  const posted = postedDraftOf(entry);
  return posted?.type === 'slack-draft' ? markdownOfSlack(posted.draft.body, posted.verified?.names) : null;
}
