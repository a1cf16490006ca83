import type { ReactNode } from 'react';
import type { PublishProposal, PublishReview } from '../../contracts/coordinator/cloudAgents.ts';
import { CardPicture } from '../chat/cards/kit/CardPicture.tsx';
import { useLinkOpener } from '../client/links/linkOpener.ts';
import { fileKindOf } from '../../foundation/model/files/fileKinds.ts';
import { useOpenLightbox } from '../media/MediaSurface.tsx';
import { MediaTile } from '../media/tiles/MediaTile.tsx';
import { KitSpinner } from '../platform/app-kit/status/activity.tsx';
import { type KitStatus, KitStatusDot } from '../platform/app-kit/status/status.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import './publishing.css';
import { stepLabelOf, stepsOf, stoppedReviewLabelOf } from './publishStatus.ts';
import type { PreviewImage } from './usePreviewImage.ts';

/** Parts that make up the card and the library's rows. */

export function PreviewFrame({ image, title }: { image: PreviewImage | null; title: string }) {
  const isMissing = !image || (image.kind === 'artifact' && image.state === 'pending');
  return (
    <div
      className="tamb-publish__preview"
      data-testid="cloud-agent-publish-preview-image"
      data-placeholder={isMissing ? '' : undefined}
      data-preview-state={image?.kind === 'artifact' ? image.state : undefined}
    >
      {isMissing ? (
        <Icon name="globe" size="xl" color="tertiary" aria-hidden />
      ) : image.kind === 'url' ? (
        <CardPicture url={image.src} alt={title} icon="globe" size="fill" />
      ) : (
        <ArtifactPreview filePath={image.filePath} title={title} />
      )}
    </div>
  );
}

function ArtifactPreview({ filePath, title }: { filePath: string; title: string }) {
  const openLightbox = useOpenLightbox();
  const attachment = { source: filePath, name: title, alt: title, kind: fileKindOf(filePath) };
  return (
    <MediaTile
      attachment={attachment}
      edgePx={480}
      onOpen={() => openLightbox({ items: [attachment], startIndex: 0 })}
    />
  );
}

export interface StatusLineProps {
  dot: KitStatus;
  label: string;
  /** Announces changes to screen readers. */
  isLive?: boolean;
  children?: ReactNode;
}

const StatusLine = ({ dot, label, isLive = false, children }: StatusLineProps) => (
  <p className="tamb-publish__status" role={isLive ? 'status' : undefined}>
    <KitStatusDot status={dot} />
    <span>{label}</span>
    {children}
  </p>
);

export function ChangesLine({ hasNewChanges = false }: Pick<PublishProposal, 'hasNewChanges'>) {
  const say = useTranslate();
  return hasNewChanges ? (
    <StatusLine dot="needs-attention" label={say(text.newChanges)} />
  ) : (
    <StatusLine dot="working" label={say(text.noNewChanges)} />
  );
}

export function StoppedReviewLine({ stoppedReview }: Pick<PublishProposal, 'stoppedReview'>) {
  const say = useTranslate();
  return stoppedReview ? (
    <StatusLine isLive dot="error" label={say(stoppedReviewLabelOf(stoppedReview.reason))} />
  ) : (
    <StatusLine isLive dot="offline" label={say(text.unpublished)} />
  );
}

/** Backticks mark code. */
const withCode = (finding: string) =>
  finding.split('`').map((piece, index) => (index % 2 === 1 ? <code key={index}>{piece}</code> : piece));

function ReviewFindings({ review }: { review: PublishReview }) {
  const say = useTranslate();
  const blocking = review.findings.filter(({ isBlocking }) => isBlocking);
  const shown = blocking.length > 0 ? blocking : review.findings;
  return (
    <div className="tamb-publish__findings" role="alert">
      <b>{say(review.state === 'failed' ? text.reviewFailed : text.reviewBlocked)}</b>
      {shown.length > 0 && (
        <ul>
          {shown.map((finding, index) => (
            <li key={index}>{withCode(finding.text)}</li>
          ))}
        </ul>
      )}
    </div>
  );
}

export interface QuietActionProps {
  label: string;
  onClick(): void;
  testId?: string;
  disabled?: boolean;
}

export const QuietAction = ({ label, onClick, testId, disabled = false }: QuietActionProps) => (
  <Button variant="secondary" disabled={disabled} data-testid={testId} onClick={onClick}>
    {label}
  </Button>
);

export interface ReviewActionsProps {
  review: PublishReview;
  disabled: boolean;
  isRetrying: boolean;
  onDismiss(): void;
  onRetry(): void;
}

export function ReviewActions({ review, disabled, isRetrying, onDismiss, onRetry }: ReviewActionsProps) {
  const say = useTranslate();
  return (
    <>
      <ReviewFindings review={review} />
      <div className="tamb-publish__actions">
        <QuietAction
          label={say(text.notNow)}
          testId="cloud-agent-publish-not-now"
          disabled={disabled}
          onClick={onDismiss}
        />
        {review.state === 'failed' && (
          <QuietAction
            label={say(isRetrying ? text.retrying : text.retry)}
            testId="cloud-agent-publish-retry-review"
            disabled={disabled}
            onClick={onRetry}
          />
        )}
      </div>
    </>
  );
}

const stepMarks = {
  done: <Icon name="check" size="xs" aria-hidden />,
  current: <KitSpinner size={12} />,
  failed: <Icon name="x" size="xs" aria-hidden />,
  pending: <i />,
};

export function StepList({ proposal }: { proposal: PublishProposal }) {
  const say = useTranslate();
  return (
    <ol className="tamb-publish__steps" data-testid="cloud-agent-publish-steps">
      {stepsOf(proposal.publish?.step).map((step) => (
        <li
          key={step.key}
          data-state={step.state}
          aria-current={step.state === 'current' ? 'step' : undefined}
        >
          {stepMarks[step.state]}
          {say(stepLabelOf(step))}
        </li>
      ))}
    </ol>
  );
}

export function DatabaseNote({ proposal }: { proposal: PublishProposal }) {
  const say = useTranslate();
  return proposal.declaresDatabase ? (
    <span data-testid="cloud-agent-publish-database">{say(text.database)}</span>
  ) : null;
}

export function HostRow({ url, isLive }: { url: string; isLive: boolean }) {
  const openLink = useLinkOpener();
  const host = URL.parse(url)?.host;
  if (!host) return null;
  if (!isLive) return <span data-testid="cloud-agent-publish-host">{host}</span>;
  return (
    <a
      className="tamb-publish__url"
      data-testid="cloud-agent-publish-url"
      href={url}
      onClick={(event) => {
        event.preventDefault();
        openLink(url);
      }}
    >
      {host}
      <Icon name="link-external" size="xs" aria-hidden />
    </a>
  );
}
