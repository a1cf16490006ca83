import { type ReactNode, useContext, useEffect, useState } from 'react';
import type { PullRequestStatus } from '../../../contracts/host/pullRequestStatus.ts';
import {
  parseCodebasePullUrl,
  parseGithubPullUrl,
} from '../../../foundation/model/links/pullRequestLinks.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { usePullRequestOpener } from '../../client/links/pullRequestOpener.ts';
import { pullRequestLabel } from '../../client/rich-text/referenceNodes.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { GitHubIcon } from '../../platform/ui-kit/icon/brand.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconSize } from '../../platform/ui-kit/icon/iconLook.ts';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { LinkHoverPreview } from '../links/LinkHoverPreview.tsx';
import { useLinkPreviewRecord } from '../links/linkPreviewFacts.ts';
import { isOutsideLink } from '../links/linkTargets.ts';
import { activatedBy, InlineChip } from './InlineChip.tsx';
import { LiveLabelContext, useSteadyLabel } from './liveLabel.ts';
import { text } from './messages.ts';

export type PrStatus = 'open' | 'draft' | 'merged' | 'closed';

const prStatusMarks: Record<PrStatus | 'none', { icon: IconName; color: string }> = {
  open: { icon: 'review', color: 'var(--mivren-icon-green-primary)' },
  draft: { icon: 'circle-dashed', color: 'var(--mivren-icon-secondary)' },
  merged: { icon: 'check-circle', color: 'var(--mivren-icon-purple-primary)' },
  closed: { icon: 'x-circle', color: 'var(--mivren-icon-red-primary)' },
  none: { icon: 'review', color: 'var(--mivren-icon-secondary)' },
};

type MaybeStatus = PrStatus | null | undefined;

function StatusMark({ status, size = 14 }: { status: MaybeStatus; size?: IconSize }) {
  const { icon, color } = prStatusMarks[status ?? 'none'];
  return <Icon name={icon} variant="filled" size={size} style={{ color }} />;
}

function PrStatusLine({ prNumber, status }: { prNumber: number; status?: MaybeStatus }) {
  const say = useTranslate();
  return (
    <span className="tamb-pr-status">
      <StatusMark status={status} />
      {status ? `${say(text[status])} · #${prNumber}` : `#${prNumber}`}
    </span>
  );
}

/** A pull request's page is titled "Its title by someone · Pull Request #1 · owner/repo". */
const useKnownTitle = (href: string | undefined): string | undefined =>
  useLinkPreviewRecord(href)?.title?.match(/^(.+?)(?: by \S+)? · Pull Request #/)?.[1];

export interface PrPillProps {
  host: 'github' | 'stellun';
  href: string;
  prNumber: number;
  status?: MaybeStatus;
  /** For a screen reader. */
  label: string;
  knownTitle?: string | null | undefined;
  readStatus?: string | undefined;
  children: ReactNode;
}

function PrPill({ host, href, prNumber, status, label, knownTitle, readStatus, children }: PrPillProps) {
  const say = useTranslate();
  const openPullRequest = usePullRequestOpener();
  const open = () => openPullRequest(href);
  const line = <PrStatusLine prNumber={prNumber} status={status} />;
  return (
    <LinkHoverPreview href={href} detail={{ line, knownTitle, open, readStatus }}>
      {(hoverProps) => (
        <InlineChip
          {...hoverProps}
          className={`tamb-pill tamb-pill--${host}-pr`}
          aria-label={say(host === 'github' ? text.onGitHub : text.onMivren, { label })}
          data-pr-status={status ?? undefined}
          data-tamb-copy-url={href}
          mark={<StatusMark status={status} size="prose" />}
          onActivate={open}
        >
          {children}
        </InlineChip>
      )}
    </LinkHoverPreview>
  );
}

interface PrNameParts {
  href: string | undefined;
  prNumber: number;
  title: string | null | undefined;
}

/** Without a title, the repository tells pull requests of the same number apart. */
const repositoryOf = ({ href = '', title }: PrNameParts): string =>
  title?.trim() ? '' : ((parseGithubPullUrl(href) ?? parseCodebasePullUrl(href))?.repo ?? '');

const titlePartOf = ({ title }: PrNameParts): string => (title?.trim() ? ` · ${title.trim()}` : '');

const prNameOf = (parts: PrNameParts): string =>
  repositoryOf(parts) + pullRequestLabel(parts.prNumber) + titlePartOf(parts);

/** Find in chat knows of the number alone, since the title is read later. */
const PrName = (parts: PrNameParts) => (
  <>
    <span data-find-skip="card">{repositoryOf(parts)}</span>
    {pullRequestLabel(parts.prNumber)}
    <span data-find-skip="card">{titlePartOf(parts)}</span>
  </>
);

export interface PrLinkPillProps {
  href: string;
  prNumber: number;
  authoredLabel: { text: string; content: ReactNode } | null;
}

export function GitHubPrLinkPill({ href, prNumber, authoredLabel }: PrLinkPillProps) {
  const knownTitle = useKnownTitle(href);
  const name = { href, prNumber, title: knownTitle };
  return (
    <PrPill host="github" {...{ href, prNumber, knownTitle }} label={authoredLabel?.text ?? prNameOf(name)}>
      {authoredLabel?.content ?? <PrName {...name} />}
    </PrPill>
  );
}

/** The pull request's current state. Until that has been read, the last known one shows. */
function useStellunPullRequest(href: string) {
  const { stellunPrStatus } = useClient();
  const isLive = useFeatureGate('tamb_stellun_pr_live_status');
  const url = parseCodebasePullUrl(href)?.canonicalStellunUrl ?? href;
  const read = useStore(stellunPrStatus.stateFor(url));
  const [known] = useState(() => stellunPrStatus.knownFor(url));
  const remembered = useStore(known);
  useEffect(
    () => (isLive ? stellunPrStatus.watchLive(url) : stellunPrStatus.load(url)),
    [stellunPrStatus, url, isLive],
  );
  const status: PullRequestStatus | null = shownValue(read) ?? remembered;
  return { known: status, readStatus: read.status };
}

export function StellunPrLinkPill({ href, prNumber, authoredLabel }: PrLinkPillProps) {
  const say = useTranslate();
  const { known: pullRequest, readStatus } = useStellunPullRequest(href);
  const name = { href, prNumber, title: useSteadyLabel(pullRequest?.title) };
  const isUnread = useContext(LiveLabelContext) && readStatus === 'loading' && !pullRequest;
  return (
    <>
      <PrPill
        host="stellun"
        {...{ href, prNumber }}
        status={pullRequest?.status}
        knownTitle={pullRequest?.title}
        readStatus={readStatus === 'failed' ? say(text.statusUnavailable) : undefined}
        label={authoredLabel?.text ?? prNameOf(name)}
      >
        {authoredLabel?.content ?? <PrName {...name} />}
      </PrPill>
      {isUnread && <span hidden data-label-pending />}
    </>
  );
}

export interface PrReferenceChipProps {
  prNumber: number;
  title?: string | null | undefined;
  url?: string | null | undefined;
  isSelected?: boolean | undefined;
}

/** A pull request that the user put into a prompt. */
export function PrReferenceChip({ prNumber, title, url: storedUrl, isSelected }: PrReferenceChipProps) {
  const say = useTranslate();
  const openPullRequest = usePullRequestOpener();
  const url = storedUrl && isOutsideLink(storedUrl) ? storedUrl : undefined;
  const knownTitle = useKnownTitle(url) ?? title;
  const name = { href: url, prNumber, title: knownTitle };
  const isGitHub = url !== undefined && parseGithubPullUrl(url) !== null;
  const open = () => url && openPullRequest(url);
  const label = pullRequestLabel(prNumber, knownTitle);
  return (
    <LinkHoverPreview href={url} detail={{ line: <PrStatusLine prNumber={prNumber} />, knownTitle, open }}>
      {(hoverProps) => (
        <span
          {...hoverProps}
          {...activatedBy(open)}
          className="tamb-pr-chip"
          aria-label={isGitHub ? say(text.onGitHub, { label: repositoryOf(name) + label }) : undefined}
          data-type="pr-reference"
          data-selected={isSelected || undefined}
          data-tamb-copy-url={url}
        >
          {isGitHub && (
            <span aria-hidden data-copy-skip="">
              <GitHubIcon size={14} title="" />
            </span>
          )}
          <span>
            <span data-find-skip="card">{repositoryOf(name)}</span>
            {label}
          </span>
        </span>
      )}
    </LinkHoverPreview>
  );
}
