import { GitHubIcon, LinearIcon, SlackIcon } from '../../../platform/ui-kit/icon/brand.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';

export type ChannelSource = 'slack' | 'github' | 'linear' | 'stellun' | 'unknown';

const SIZE_PX = 14;
const brand = { width: SIZE_PX, height: SIZE_PX, 'aria-hidden': true };

export function ChannelSourceIcon({ source }: { source: ChannelSource }) {
  switch (source) {
    case 'slack':
      return <SlackIcon {...brand} />;
    case 'github':
      return <GitHubIcon {...brand} />;
    case 'linear':
      return <LinearIcon {...brand} variant="brand" />;
    case 'stellun':
      return <Icon name="mivren-logo" variant="filled" size={SIZE_PX} />;
    case 'unknown':
      return <Icon name="bell" size={SIZE_PX} />;
    default:
      return null;
  }
}
