import {
  type ComponentPropsWithRef,
  createContext,
  type CSSProperties,
  type ReactNode,
  useContext,
  useState,
} from 'react';
import { normalizeTone } from '../../ui-kit/styling/tone.ts';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { ControlDefaults } from '../../ui-kit/state/controlDefaults.tsx';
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
  /** The time is up. Without it, that counts as dismissed. */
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
  className,
  style,
  ...attributes
}: BannerFrameProps) {
  const [isHovered, setHovered] = useState(false);
  const [hasFocus, setHasFocus] = useState(false);
  const lines = body ? 'multi' : 'single';
  return (
    <div
      {...attributes}
      {...composeStyle({ rootClass: 'ui-banner', className, style })}
      role={announce === 'none' ? undefined : announce}
      data-tone={(sentiment !== 'progress' && normalizeTone(sentiment)) || 'secondary'}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onFocus={() => setHasFocus(true)}
      onBlur={() => setHasFocus(false)}
    >
      <div className="ui-banner__layout" data-lines={lines}>
        {icon !== null && (
          <div className="ui-banner__leading">
            <KitBannerIcon {...{ icon, iconVariant, sentiment }} />
          </div>
        )}
        <div className="ui-banner__content">
          <KitText as="div" color="primary" weight="semibold">
            <span className={titleClassName}>{title}</span>
          </KitText>
          {body && (
            <KitText as="div" color="secondary">
              {body}
            </KitText>
          )}
        </div>
        <BannerLines value={lines}>
          {actions && (
            <div className="ui-banner__actions">
              <ControlDefaults buttonRounded buttonSize="md">
                {actions}
              </ControlDefaults>
            </div>
          )}
          {dismiss.kind !== 'none' && (
            <div className="ui-banner__dismiss">
              <KitBannerDismiss
                dismiss={dismiss}
                isCountdownPaused={isHovered || hasFocus}
                onDismissClick={onDismiss}
                onCountdownEnd={onExpire}
              />
            </div>
          )}
        </BannerLines>
      </div>
    </div>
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
