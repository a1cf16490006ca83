import { useRef, useState } from 'react';
import { BROWSING_PARTITION } from '../../../contracts/bridges/guestLine.ts';
import type { AppVisibility } from '../../../contracts/coordinator/cloudAgents.ts';
import { shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { PublishProposalCard } from '../../app-publishing/PublishProposalCard.tsx';
import { canOpenLabelOf, visibilityLabelOf } from '../../app-publishing/publishStatus.ts';
import { useUnpublishConfirm } from '../../app-publishing/useUnpublishConfirm.ts';
import { CardStage } from '../../chat/stage/CardStage.tsx';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { KitPopover } from '../../platform/app-kit/floating/KitPopover.tsx';
import { CopyStateLabel } from '../../platform/app-kit/text/CopyStateLabel.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useCopyStatus } from '../../platform/clipboard/useCopyStatus.ts';
import { GuestPage } from '../../platform/guests/GuestPage.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import type { LibraryApp } from './libraryApps.ts';
import './sites.css';
import { type SiteRelease, useSiteRelease } from './siteRelease.ts';

/** A published app, with its state and what can be done about it. */
export function SiteView(props: { app: LibraryApp; agent: AgentRow; onClose(): void }) {
  const { app, agent, onClose } = props;
  const release = useSiteRelease(app, agent);
  const { slug } = release.proposal;
  return (
    <CardStage
      title={slug}
      subtitle={
        <span className="tamb-site__facts">
          <SiteReleaseStatus release={release} />
          {release.phase !== 'unpublished' && <SiteUrlLine url={release.url} />}
        </span>
      }
      actions={<SiteReleaseActions release={release} />}
      onClose={onClose}
    >
      {release.phase === 'unpublished' ? (
        <SiteUnpublishedNotice onBack={onClose} />
      ) : (
        <SiteGuest url={release.url} title={slug} />
      )}
    </CardStage>
  );
}

function SiteReleaseStatus({ release: { phase, proposal } }: { release: SiteRelease }) {
  const say = useTranslate();
  switch (phase) {
    case 'live':
      return say(visibilityLabelOf(proposal.visibility));
    case 'changes':
      return (
        <span className="tamb-site__changes">
          <i aria-hidden />
          {say(text.changes)}
        </span>
      );
    case 'publishing':
      return say(text.publishing);
    case 'failed':
      return <span data-failed>{say(text.publishFailed)}</span>;
    case 'unpublished':
      return say(text.unpublished);
  }
}

function SiteUrlLine({ url }: { url: string }) {
  const say = useTranslate();
  const { status, copy } = useCopyStatus();
  const isCopied = status === 'copied';
  return (
    <span className="tamb-site__url">
      <bdi title={url}>{shortWebAddress(url)}</bdi>
      <IconButton
        icon={isCopied ? 'check' : 'copy'}
        variant="ghost"
        size="xs"
        aria-label={say(isCopied ? text.copied : sharedText.copyLink)}
        onClick={() => void copy(url)}
      />
    </span>
  );
}

function SiteReleaseActions({ release }: { release: SiteRelease }) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  const askToUnpublish = useUnpublishConfirm(release);
  const { phase, proposal, url, canManage } = release;
  if (phase === 'unpublished') return null;
  const repoUrl = proposal.publish?.repoUrl;
  return (
    <>
      <KitMenu.Root>
        <KitMenu.Trigger>
          <IconButton icon="dots-3-horizontal" variant="ghost" size="lg" aria-label={say(text.siteActions)} />
        </KitMenu.Trigger>
        <KitMenu.Content placement="bottom-end" aria-label={say(text.siteActions)}>
          <KitMenu.Item leading={<Icon name="link-external" />} onSelect={() => openLink(url)}>
            {say(text.openInBrowser)}
          </KitMenu.Item>
          {repoUrl && (
            <KitMenu.Item leading={<Icon name="code" />} onSelect={() => openLink(repoUrl)}>
              {say(text.openSource)}
            </KitMenu.Item>
          )}
          {canManage && (
            <KitMenu.Item tone="danger" leading={<Icon name="cloud-off" />} onSelect={askToUnpublish}>
              {say(text.unpublish)}
            </KitMenu.Item>
          )}
        </KitMenu.Content>
      </KitMenu.Root>
      {phase === 'publishing' ? (
        <Button variant="primary" size="lg" leadingIcon="rocket" disabled>
          {say(text.publishing)}
        </Button>
      ) : (
        <SitePublishButton release={release} />
      )}
    </>
  );
}

function SitePublishButton({ release }: { release: SiteRelease }) {
  const say = useTranslate();
  const { phase, proposal, update, url, canManage } = release;
  const isChanged = phase === 'changes';
  return (
    <KitPopover.Root>
      <KitPopover.Trigger
        render={
          <Button variant="primary" size="lg" leadingIcon={isChanged ? 'rocket' : 'arrow-bracket-from-up'}>
            {say(isChanged ? text.republish : sharedText.share)}
          </Button>
        }
      />
      <KitPopover.Popup placement="bottom-end" offset={6} aria-label={say(text.publishSettings)}>
        <div className="tamb-site__settings">
          {!isChanged && <SiteLink url={url} visibility={proposal.visibility} />}
          <PublishProposalCard proposal={update ?? proposal} mayUnpublish={canManage} />
        </div>
      </KitPopover.Popup>
    </KitPopover.Root>
  );
}

/** The link to share, and who can open it. */
function SiteLink({ url, visibility }: { url: string; visibility: AppVisibility }) {
  const say = useTranslate();
  const { status, copy } = useCopyStatus();
  const isCopied = status === 'copied';
  return (
    <div className="tamb-site__link">
      <Button variant="primary" leadingIcon={isCopied ? 'check' : 'link'} onClick={() => void copy(url)}>
        <CopyStateLabel isCopied={isCopied} />
      </Button>
      <KitText level="label" color="secondary">
        {say(canOpenLabelOf(visibility))}
      </KitText>
    </div>
  );
}

function SiteGuest({ url, title }: { url: string; title: string }) {
  const say = useTranslate();
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>('loading');
  const [attempt, setAttempt] = useState(0);
  // The empty document that a guest begins with also reports that it is ready.
  const hasNavigated = useRef(false);
  const fail = () => setState('failed');
  const retry = () => {
    hasNavigated.current = false;
    setState('loading');
    setAttempt(attempt + 1);
  };
  if (state === 'failed')
    return (
      <div className="tamb-site__notice" role="alert">
        <KitText color="secondary">{say(text.siteFailed)}</KitText>
        <Button variant="secondary" onClick={retry}>
          {say(text.retry)}
        </Button>
      </div>
    );
  return (
    <div className="tamb-site__page" data-loading={state === 'loading' || undefined}>
      <GuestPage
        key={attempt}
        url={url}
        partition={BROWSING_PARTITION}
        title={title}
        onNavigated={(address) => {
          if (address !== 'about:blank') hasNavigated.current = true;
        }}
        onReady={() => hasNavigated.current && setState('shown')}
        onLoadFailed={fail}
        onGone={fail}
      />
    </div>
  );
}

function SiteUnpublishedNotice({ onBack }: { onBack(): void }) {
  const say = useTranslate();
  return (
    <div className="tamb-site__notice" role="status">
      <KitText color="secondary">{say(text.siteUnpublished)}</KitText>
      <Button variant="secondary" onClick={onBack}>
        {say(text.back)}
      </Button>
    </div>
  );
}
