import { type ReactNode, useState } from 'react';
import { PersonMonogramAvatar } from '../../../avatars/PersonAvatar.tsx';
import type { ShareGroup, ShareParty } from '../../../client/sharing/vocabulary.ts';
import { initialsOf } from '../../../platform/app-kit/avatar/initialsOf.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import type { PickerItem } from './candidates.ts';
import './shareAvatars.css';

export const ROW_AVATAR_PX = 28;
const SMALL_BELOW_PX = 32;
const GROUP_HUES = ['blue', 'green', 'orange', 'purple', 'cyan', 'magenta'];

interface Sized {
  size?: number | undefined;
}

export function AvatarFrame(props: Sized & { fill?: string; ink?: string; children: ReactNode }) {
  const { size = ROW_AVATAR_PX, fill, ink, children } = props;
  return (
    <span
      className="tamb-share-avatar"
      data-small={size < SMALL_BELOW_PX || undefined}
      style={{ width: size, height: size, background: fill, color: ink, fontSize: Math.round(size / 2) }}
      aria-hidden
    >
      {children}
    </span>
  );
}

/** The image, or the icon when there is none or it can't be loaded. */
export function IconAvatar(props: Sized & { src?: string | null | undefined; icon: IconName }) {
  const { src, icon, size = ROW_AVATAR_PX } = props;
  const [failedSrc, setFailedSrc] = useState<string | null>(null);
  return (
    <AvatarFrame size={size}>
      {src && src !== failedSrc ? (
        <img src={src} alt="" draggable={false} onError={() => setFailedSrc(src)} />
      ) : (
        <Icon name={icon} size={Math.round(size * 0.54)} />
      )}
    </AvatarFrame>
  );
}

function GroupAvatar({ group, size }: Sized & { group: Pick<ShareGroup, 'id' | 'name'> | null }) {
  const hue = `var(--mivren-${GROUP_HUES[Number(group?.id.slice(-6) ?? 0) % GROUP_HUES.length]})`;
  return (
    <AvatarFrame
      size={size}
      fill={`color-mix(in srgb, ${hue} 20%, transparent)`}
      ink={`color-mix(in srgb, ${hue} 55%, var(--mivren-text-primary))`}
    >
      {group ? Array.from(initialsOf(group))[0] : 'G'}
    </AvatarFrame>
  );
}

export const SharePersonAvatar = ({
  person: { name, email, avatarSrc },
  size = ROW_AVATAR_PX,
}: Sized & { person: Omit<ShareParty, 'userId'> }) => (
  <PersonMonogramAvatar person={{ name, email, avatarDataUrl: avatarSrc }} sizePx={size} />
);

export function ItemAvatar({ item, size }: Sized & { item: PickerItem }) {
  switch (item.kind) {
    case 'person':
      return <SharePersonAvatar person={item.person} size={size} />;
    case 'group':
      return <GroupAvatar group={item.name ? item : null} size={size} />;
    case 'other-team':
      return <IconAvatar src={item.iconSrc} icon="building" size={size} />;
    case 'organization':
      return <IconAvatar src={item.organization.iconSrc} icon="buildings" size={size} />;
  }
}
