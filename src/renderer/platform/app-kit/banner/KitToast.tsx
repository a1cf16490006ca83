import { useTranslate } from '../../messages/useTranslate.ts';
import { BannerFrame, KitBannerButton } from './BannerFrame.tsx';
import type { KitSentiment } from './bannerModel.ts';
import { text } from './messages.ts';
import '../../ui-kit/floating/floatingSurface.css';
import type { IconName } from '../../ui-kit/icon/namedIcons.ts';
import './KitToast.css';

export interface KitToastNotice {
  kind: 'error' | 'success' | 'info';
  text: string;
  description?: string;
  emphasis?: 'strong';
  action?: { label: string; onPress(): void };
}

export interface KitToastProps {
  notice: KitToastNotice;
  icon?: IconName | null;
  /** Whether the user can dismiss it. Otherwise it stays until its owner removes it. */
  isDismissible?: boolean;
  onDismiss: () => void;
  /** Called when the toast's time is up. Without it, `onDismiss` is. */
  onExpire?: () => void;
}

const sentimentOf: Readonly<Record<KitToastNotice['kind'], KitSentiment>> = {
  error: 'danger',
  success: 'success',
  info: 'neutral',
};

/** Long enough to read it twice, and to reach its button. */
const durationMs = ({ text: words, description = '', action }: KitToastNotice) =>
  (action ? 8000 : 4000) + 50 * (words.length + description.length);

/** One short notice that floats over the window. */
export function KitToast({ notice, icon, isDismissible = true, onDismiss, onExpire }: KitToastProps) {
  const say = useTranslate();
  return (
    <BannerFrame
      className="tamb-kit-toast ui-floating"
      data-emphasis={notice.emphasis}
      sentiment={sentimentOf[notice.kind]}
      icon={icon}
      announce={notice.kind === 'error' ? 'alert' : 'status'}
      title={notice.text}
      body={notice.description}
      actions={
        notice.action && (
          <KitBannerButton kind="secondary" onClick={notice.action.onPress}>
            {notice.action.label}
          </KitBannerButton>
        )
      }
      dismiss={
        isDismissible
          ? { kind: 'timed', label: say(text.dismiss), durationMs: durationMs(notice) }
          : { kind: 'none' }
      }
      onDismiss={onDismiss}
      onExpire={onExpire}
    />
  );
}
