import { isWithinDomain } from './previewHosts.ts';
import { parseCodebasePullUrl, parseGithubPullUrl } from './pullRequestLinks.ts';
import { extractCloudAgentLinkId } from './referenceLinks.ts';

/** A link whose title comes from the system that owns it, since its page shows strangers nothing. */
export type TitledLink =
  | { kind: 'notion'; id: string }
  | { kind: 'github'; owner: string; repo: string; issueNumber: number }
  | { kind: 'slack'; channelId: string; messageTs: string }
  | { kind: 'slackChannel'; channelId: string }
  | { kind: 'pull-request'; prUrl: string }
  | { kind: 'cloud-agent'; bcId: string };

export function titledLinkOf({ href, hostname, pathname }: URL): TitledLink | null {
  const bcId = extractCloudAgentLinkId(href);
  if (bcId) return { kind: 'cloud-agent', bcId };
  const portal = parseCodebasePullUrl(href);
  if (portal) return { kind: 'pull-request', prUrl: portal.canonicalStellunUrl };
  const pull = parseGithubPullUrl(href);
  if (pull)
    return {
      kind: 'pull-request',
      prUrl: `https://github.com/${pull.owner}/${pull.repo}/pull/${pull.prNumber}`,
    };

  if (isWithinDomain(hostname, 'github.com')) {
    const [, owner, repo, number] = /^\/([\w.-]+)\/([\w.-]+)\/issues\/(\d{1,9})\/?$/.exec(pathname) ?? [];
    return owner && repo ? { kind: 'github', owner, repo, issueNumber: Number(number) } : null;
  }
  if (isWithinDomain(hostname, 'notion.so')) {
    const id = /[/-]([0-9a-f]{32})\/?$/.exec(pathname)?.[1];
    return id ? { kind: 'notion', id } : null;
  }
  if (isWithinDomain(hostname, 'slack.com')) {
    const [, channelId, seconds, fraction] =
      /^\/archives\/([A-Z\d]+)(?:\/p(\d{10})(\d{6}))?\/?$/.exec(pathname) ?? [];
    if (!channelId) return null;
    return seconds
      ? { kind: 'slack', channelId, messageTs: `${seconds}.${fraction}` }
      : { kind: 'slackChannel', channelId };
  }
  return null;
}
