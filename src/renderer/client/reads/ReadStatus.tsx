import { KitFailureBanner, KitRetryIconButton } from '../../platform/app-kit/banner/retry.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { ReadStatusProps } from './readEnvironment.ts';
import './readStatus.css';

/** What every screen shows in place of a value that is being read, or couldn't be. */
export function ReadStatus(props: ReadStatusProps) {
  const say = useTranslate();
  const frame = { className: 'tamb-read-status', 'data-read': props.read, 'data-size': props.size };
  if (props.state === 'loading')
    return (
      <span
        {...frame}
        role="status"
        aria-label={say(text.loading)}
        data-read-state="loading"
        data-reserves-retry={props.reservesRetry || undefined}
      >
        <KitSpinner size={props.size === 'panel' ? 24 : 14} />
      </span>
    );

  const { copy, retry } = props;
  if (props.size === 'panel')
    return (
      <div {...frame}>
        <KitFailureBanner
          marks={{ 'data-read-state': 'failed' }}
          title={say(copy.message)}
          detail={copy.detail ?? undefined}
          retry={retry}
        />
      </div>
    );
  return (
    <span {...frame} data-read-state="failed" role="alert">
      {say(copy.message)}
      <KitRetryIconButton retry={retry} tooltip={copy.detail} />
    </span>
  );
}
