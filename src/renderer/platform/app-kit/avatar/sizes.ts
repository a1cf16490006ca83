const sizes = { xs: 16, sm: 20, md: 28, lg: 36, xl: 88 };

export type AvatarSize = keyof typeof sizes;

export interface AvatarSizeProps {
  size?: AvatarSize | undefined;
  /** In pixels, in place of a named size. */
  fillPx?: number | undefined;
}

export const avatarPx = (size: AvatarSize, fillPx?: number): number => fillPx ?? sizes[size];
