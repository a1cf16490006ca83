import {
  type ComponentPropsWithRef,
  createContext,
  type CSSProperties,
  type ReactNode,
  useContext,
  useState,
} from 'react';
import { BannerLayout } from '../../ui-kit/banner/layout.tsx';
import {
  BannerActions,
  BannerContent,
  BannerDismissSlot,
  BannerLeading,
} from '../../ui-kit/banner/parts.tsx';
import { normalizeTone } from '../../ui-kit/styling/tone.ts';
import '../../ui-kit/styling/tones.css';
import { Button, type ButtonProps } from '../../ui-kit/buttons/Button.tsx';
import { KitText } from '../text/KitText.tsx';
import './BannerFrame.css';
import type { KitDismiss } from './bannerModel.ts';
import { KitBannerDismiss } from './dismiss.tsx';
import { KitBannerIcon, type KitBannerIconProps } from './icon.tsx';

const BannerLines = createContext<'single' | 'multi'>('single');

export interface BannerFrameProps
  extends KitBannerIconProps,
    Omit<ComponentPropsWithRef<'div'>, 'title' | 'role' | 'children'> {
  announce: 'alert' | 'status' | 'none';
  title: ReactNode;
  titleClassName?: string;
  body?: ReactNode;
  actions?: ReactNode;
  dismiss: KitDismiss;
  onDismiss?: (() => void) | undefined;
  /** Called when the time is up. Without it, `onDismiss` is. */
  onExpire?: (() => void) | undefined;
  style?: CSSProperties;
}

/** How banners, notices and toasts are put together. */
export function BannerFrame({
  icon,
  iconVariant,
  sentiment,
  announce,
  title,
  titleClassName,
  body,
  actions,
  dismiss,
  onDismiss = () => {},
  onExpire = onDismiss,
  ...attributes
}: BannerFrameProps) {
  const [isHovered, setHovered] = useState(false);
  const [hasFocus, setHasFocus] = useState(false);
  const lines = body ? 'multi' : 'single';
  return (
    <BannerLayout
      {...attributes}
      component="kit-banner"
      role={announce === 'none' ? undefined : announce}
      data-tone={(sentiment !== 'progress' && normalizeTone(sentiment)) || 'secondary'}
      actionsBelow={Boolean(body)}
      monochromePrimary={false}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onFocus={() => setHasFocus(true)}
      onBlur={() => setHasFocus(false)}
    >
      {icon !== null && (
        <BannerLeading mark centered={!body}>
          <KitBannerIcon {...{ icon, iconVariant, sentiment }} />
        </BannerLeading>
      )}
      <BannerContent>
        <KitText as="div" color="primary" weight="semibold">
          <span className={titleClassName}>{title}</span>
        </KitText>
        {body && (
          <KitText as="div" color="secondary">
            {body}
          </KitText>
        )}
      </BannerContent>
      <BannerLines value={lines}>
        {actions && <BannerActions>{actions}</BannerActions>}
        {dismiss.kind !== 'none' && (
          <BannerDismissSlot centered={!body}>
            <KitBannerDismiss
              dismiss={dismiss}
              isCountdownPaused={isHovered || hasFocus}
              onDismissClick={onDismiss}
              onCountdownEnd={onExpire}
            />
          </BannerDismissSlot>
        )}
      </BannerLines>
    </BannerLayout>
  );
}

export interface KitBannerButtonProps extends Omit<ButtonProps, 'variant' | 'tone' | 'size' | 'iconSize'> {
  kind: 'primary' | 'secondary' | 'link';
}

export function KitBannerButton({ kind, ...props }: KitBannerButtonProps) {
  const size = useContext(BannerLines) === 'multi' ? 'md' : 'sm';
  return (
    <Button
      rounded={false}
      {...props}
      variant={kind === 'link' ? 'ghost' : kind}
      tone="neutral"
      size={size}
      iconSize={size}
      data-link={kind === 'link' || undefined}
    />
  );
}
