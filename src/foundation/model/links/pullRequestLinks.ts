import { outsideAddresses } from '../addresses/outsideAddresses.ts';

export interface GithubPullRequest {
  owner: string;
  repo: string;
  /** The number as it is written in the link. */
  prNumber: string;
  /** The rest of the path, the query and the fragment. */
  suffix: string;
}

export interface PortalPullRequest {
  owner: string;
  repo: string;
  prNumber: number;
  canonicalStellunUrl: string;
}

const GITHUB_PULL_PATH = /^\/([\w.-]+)\/([\w.-]+)\/pull\/(\d+)(\/.*)?$/;
const PORTAL_PULL_PATH = /^codebase\/([\w.-]+)\/([\w.-]+)\/pull\/(\d+)$/;

export function parseGithubPullUrl(text: string): GithubPullRequest | null {
  const url = URL.parse(text.trim());
  if (url?.protocol !== 'https:' && url?.protocol !== 'http:') return null;
  if (siteOf(url) !== 'github.com') return null;
  const [, owner, repo, prNumber, rest = ''] = GITHUB_PULL_PATH.exec(url.pathname) ?? [];
  return owner && repo && prNumber ? { owner, repo, prNumber, suffix: rest + url.search + url.hash } : null;
}

/** Where a pull request opens. Any destination but `github` and `graphite` means Stellun. */
export function resolvePullRequestLink({
  destination,
  prUrl,
}: {
  destination: string;
  prUrl: string;
}): string {
  const pull = destination === 'github' ? null : parseGithubPullUrl(prUrl);
  if (!pull) return prUrl;
  const { owner, repo } = pull;
  if (destination === 'graphite')
    return `${outsideAddresses.graphite}/github/pr/${owner}/${repo}/${pull.prNumber}`;
  const number = pullNumberOf(pull.prNumber);
  if (number === null) return prUrl;
  const { search, hash } = new URL(prUrl.trim());
  return `${outsideAddresses.website}/github/stellun-redirect/${owner}/${repo}/pull/${number}${search}${hash}`;
}

export function parseCodebasePullUrl(text: string | null | undefined): PortalPullRequest | null {
  const url = text ? URL.parse(text) : null;
  if (url?.protocol !== 'https:' || url.port !== '') return null;
  const portals = [outsideAddresses.website, outsideAddresses.stellun];
  if (!portals.some((portal) => siteOf(new URL(portal)) === siteOf(url))) return null;
  const path = url.pathname.split('/').filter(Boolean).join('/');
  const [, owner, repo, written = ''] = PORTAL_PULL_PATH.exec(path) ?? [];
  const prNumber = pullNumberOf(written);
  if (!owner || !repo || prNumber === null) return null;
  const canonicalStellunUrl = `${outsideAddresses.stellun}/codebase/${owner}/${repo}/pull/${prNumber}`;
  return { owner, repo, prNumber, canonicalStellunUrl };
}

const siteOf = (url: URL) => url.hostname.replace(/^www\./, '');

function pullNumberOf(written: string): number | null {
  const number = Number(written);
  return Number.isSafeInteger(number) && number > 0 ? number : null;
}
