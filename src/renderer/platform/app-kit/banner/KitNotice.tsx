import type { ReactNode } from 'react';
import { BannerFrame } from './BannerFrame.tsx';
import type { KitDismiss, KitSentiment } from './bannerModel.ts';
import type { IconName, IconVariant } from '../../ui-kit/icon/namedIcons.ts';

export interface KitNoticeProps {
  title: ReactNode;
  body?: ReactNode;
  /** By default the sentiment's own icon. Null for none. */
  icon?: IconName | null;
  iconVariant?: IconVariant;
  role?: 'alert' | 'status' | 'none';
  sentiment?: KitSentiment;
  actions?: ReactNode;
  dismiss?: KitDismiss;
  onDismiss?: () => void;
}

/** A banner whose parts are views, such as a title with a link in it. */
export const KitNotice = ({
  role = 'status',
  sentiment = 'neutral',
  dismiss = { kind: 'none' },
  ...props
}: KitNoticeProps) => <BannerFrame {...props} announce={role} sentiment={sentiment} dismiss={dismiss} />;
