import { attemptSync } from '../../foundation/attemptSync.ts';
import type { TitledLink } from '../../foundation/model/links/titledLinks.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

export interface ConnectorTools {
  /** The tool's text. Null when no connected service has the tool. */
  callTool(name: string, args: Record<string, unknown>): Promise<string | null>;
}

/** What only the user may read has its title from the user's own connector. */
export async function connectorLinkTitleOf(link: TitledLink, mcp: ConnectorTools): Promise<string | null> {
  const ask = async (tool: string, args: Record<string, unknown>, field: string) => {
    const answer = await mcp.callTool(tool, args);
    const parsed = attemptSync((): unknown => JSON.parse(answer ?? ''));
    const value = parsed.ok && isUnknownRecord(parsed.value) ? parsed.value[field] : null;
    return typeof value === 'string' ? value : '';
  };
  switch (link.kind) {
    case 'notion':
      return (await ask('notion-fetch', { id: link.id }, 'title')) || null;
    case 'github': {
      const { owner, repo, issueNumber } = link;
      return (await ask('get_issue', { owner, repo, issue_number: issueNumber }, 'title')) || null;
    }
    case 'slack': {
      const args = {
        channel_id: link.channelId,
        message_ts: link.messageTs,
        limit: 1,
        response_format: 'detailed',
      };
      return firstMessageOf(await ask('slack_read_thread', args, 'messages'));
    }
    case 'slackChannel': {
      // No message is that old, so only the channel's own line comes back.
      const args = { channel_id: link.channelId, limit: 1, latest: '1' };
      return /^Channel: (#\S+)/.exec(await ask('slack_read_channel', args, 'messages'))?.[1] ?? null;
    }
    default:
      return null;
  }
}

const THREAD_HEADER = '=== THREAD PARENT MESSAGE ===';
const DETAIL_LINE = /^(?:From|Time|Message TS):/;
const STOP_LINE = /^(?:Reactions:|Files:|No thread mess)/;

function firstMessageOf(thread: string): string | null {
  const [header, ...lines] = thread.split('\n').map((line) => line.trim());
  const line = header === THREAD_HEADER && lines.find((one) => one !== '' && !DETAIL_LINE.test(one));
  if (!line || line.startsWith('===') || STOP_LINE.test(line)) return null;
  // Mentions and links come as <target|label>.
  return line.replace(/<[^<>|]*\|([^<>]*)>/g, '$1').trim() || null;
}
