import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './tiles.css';

export const MediaPlayBadge = ({ size }: { size: 'md' | 'lg' }) => (
  <span className="tamb-media-play-badge" data-size={size} aria-hidden>
    <Icon name="play" variant="filled" />
  </span>
);
