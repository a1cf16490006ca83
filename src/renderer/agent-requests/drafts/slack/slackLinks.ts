import type { PostedDraftOf } from '../../../client/entries/draftEntry.ts';

export interface SlackLinks {
  workspaceUrl?: string;
  conversationUrl?: string;
  threadUrl?: string;
}

const TEAM_ID = /^[TE][A-Z0-9]{2,}$/;
const CONVERSATION_ID = /^[CDG][A-Z0-9]{2,}$/;
const TIMESTAMP = /^\d+\.\d+$/;

/** Only from ids that look like Slack's own, and only for a route that the service confirmed. */
export function slackLinksOf({
  route,
  verified,
}: Pick<PostedDraftOf<'slack-draft'>, 'route' | 'verified'>): SlackLinks {
  if (!route || !verified) return {};
  const links: SlackLinks = {};
  if (TEAM_ID.test(verified.teamId ?? ''))
    links.workspaceUrl = `https://app.slack.com/client/${verified.teamId}`;
  const conversationId = [route.channelId, verified.conversationId].find((id) =>
    CONVERSATION_ID.test(id ?? ''),
  );
  if (!conversationId) return links;
  links.conversationUrl = `https://slack.com/archives/${conversationId}`;
  const { threadTs = '' } = route;
  if (verified.thread && TIMESTAMP.test(threadTs))
    links.threadUrl = `${links.conversationUrl}/p${threadTs.replace('.', '')}`;
  return links;
}
