import type { CSSProperties } from 'react';
import './buttonAppearance.css';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { normalizeTone, type ToneName } from '../styling/tone.ts';
import '../styling/tones.css';

/** "media" lies on pictures, "elevated" floats over content. */
export type ButtonVariant = 'primary' | 'secondary' | 'outline' | 'ghost' | 'elevated' | 'media';
export type ButtonTone = ToneName;
export type ButtonSize = 'xs' | 'sm' | 'md' | 'lg';
/** With "content", the box hugs what the button shows. */
export type ButtonFrame = 'container' | 'content';

export interface ButtonLook {
  variant: ButtonVariant;
  tone?: ButtonTone | undefined;
  size: ButtonSize;
  frame: ButtonFrame;
  /** Without it, the sheet decides: icon buttons are round, others have corners. */
  rounded?: boolean | undefined;
  indicatorDot?: boolean | undefined;
  defaultsRootStyle?: RootStyle | undefined;
  rootStyle?: RootStyle | undefined;
  className?: string | undefined;
  style?: CSSProperties | undefined;
}

/** What gives buttons, icon buttons and toggles one look: class, style and the attributes that the sheet reads. */
export function buttonAppearance(rootClass: 'ui-button' | 'ui-icon-button', look: ButtonLook) {
  return {
    ...composeStyle({
      rootClass,
      styles: [look.defaultsRootStyle, look.rootStyle],
      className: look.className,
      style: look.style,
    }),
    'data-variant': look.variant,
    'data-tone': normalizeTone(look.tone),
    'data-size': look.size,
    'data-frame': look.frame,
    'data-rounded': look.rounded,
    'data-indicator-dot': look.indicatorDot ? '' : undefined,
  };
}
