import { BannerLayout, type BannerLayoutProps } from './layout.tsx';
import {
  BannerActions,
  BannerContent,
  BannerDescription,
  BannerDismiss,
  BannerLeading,
  BannerLeadingIcon,
  BannerMedia,
  BannerTitle,
} from './parts.tsx';

export type TrayBannerProps = Omit<BannerLayoutProps, 'component'>;

const TrayBanner = (props: TrayBannerProps) => <BannerLayout {...props} component="tray-banner" />;

/** The notice in a tray, put together from its parts. */
export const Tray = {
  Banner: Object.assign(TrayBanner, {
    Leading: BannerLeading,
    LeadingIcon: BannerLeadingIcon,
    Media: BannerMedia,
    Content: BannerContent,
    Title: BannerTitle,
    Description: BannerDescription,
    Actions: BannerActions,
    Dismiss: BannerDismiss,
  }),
};
