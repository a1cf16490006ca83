import type { ComponentPropsWithRef } from 'react';
import { KitShimmerText } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';

/** What the Bot is looking up for a stage. Only one of a stage is announced. */
export const CheckingText = ({
  isAnnounced = false,
  children,
  ...attributes
}: { isAnnounced?: boolean } & Omit<ComponentPropsWithRef<'p'>, 'color'>) => (
  <KitText as="p" color="secondary" role={isAnnounced ? 'status' : undefined} {...attributes}>
    <KitShimmerText>{children}</KitShimmerText>
  </KitText>
);
