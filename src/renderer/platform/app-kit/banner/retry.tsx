import type { ReadState } from '../../../../foundation/resources/readState.ts';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Tooltip } from '../../ui-kit/floating/Tooltip.tsx';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { IconButton } from '../../ui-kit/buttons/IconButton.tsx';
import { BannerFrame, KitBannerButton } from './BannerFrame.tsx';
import type { KitSentiment } from './bannerModel.ts';
import { text } from './messages.ts';

/** Null: there is nothing to try again. */
export type KitRetry = { run: () => void; isPending: boolean } | null;

export function KitRetryButton({ retry }: { retry: KitRetry }) {
  const say = useTranslate();
  return (
    <Button size="md" disabled={!retry || retry.isPending} onClick={() => retry?.run()}>
      {say(text.tryAgain)}
    </Button>
  );
}

export function KitRetryIconButton({ retry, tooltip }: { retry: KitRetry; tooltip: string | null }) {
  const say = useTranslate();
  if (!retry) return null;
  return (
    <Tooltip content={tooltip} disabled={tooltip === null}>
      <IconButton
        icon="refresh"
        rounded
        size="sm"
        aria-label={say(text.tryAgain)}
        disabled={retry.isPending}
        onClick={retry.run}
      />
    </Tooltip>
  );
}

const sentimentOf: Readonly<Record<ReadState<unknown>['status'], KitSentiment>> = {
  ready: 'neutral',
  loading: 'progress',
  empty: 'neutral',
  unavailable: 'warning',
  failed: 'danger',
};

export interface KitFailureBannerProps {
  /** Attributes by which tests and reports recognise the banner. */
  marks: { 'data-read-state': ReadState<unknown>['status'] } & Readonly<Record<`data-${string}`, string>>;
  title: string;
  detail?: string;
  retry: KitRetry;
}

/** Stands in the place of data that couldn't be read. */
export function KitFailureBanner({ marks, title, detail, retry }: KitFailureBannerProps) {
  const say = useTranslate();
  return (
    <BannerFrame
      {...marks}
      sentiment={sentimentOf[marks['data-read-state']]}
      announce="alert"
      title={title}
      body={detail}
      dismiss={{ kind: 'none' }}
      actions={
        retry && (
          <KitBannerButton kind="secondary" disabled={retry.isPending} onClick={retry.run}>
            {say(text.tryAgain)}
          </KitBannerButton>
        )
      }
    />
  );
}
