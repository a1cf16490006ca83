import { KitAvatar } from '../platform/app-kit/avatar/KitAvatar.tsx';

export interface AccountAvatarProps {
  account: { monogram: string; avatarDataUrl: string | null; isSignedIn: boolean };
  sizePx: number;
  /** The background of the icon or the initials. */
  tint?: string;
}

const largePx = 32;

/** The signed-in account. */
export const AccountAvatar = ({
  account,
  sizePx,
  tint = 'var(--mivren-bg-secondary)',
}: AccountAvatarProps) => (
  <KitAvatar
    src={account.avatarDataUrl}
    {...(account.isSignedIn ? { initials: account.monogram } : { icon: 'person' })}
    sizePx={sizePx}
    fontSizePx={sizePx >= largePx ? 14 : 12}
    color="var(--mivren-text-secondary)"
    tint={tint}
  />
);
