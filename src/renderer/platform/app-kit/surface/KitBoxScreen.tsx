import type { ComponentPropsWithRef } from 'react';
import type { ThemeName } from '../../theme/useResolvedTheme.ts';
import './KitBoxScreen.css';
import dark from './boxScreen-dark.webp';
import light from './boxScreen-light.webp';

const backdrops: Readonly<Record<ThemeName, string>> = { light, dark };

export interface KitBoxScreenProps extends ComponentPropsWithRef<'div'> {
  theme: ThemeName;
}

/** The frame of a Bot's screen, with a picture behind it. */
export const KitBoxScreen = ({ theme, className, children, ...attributes }: KitBoxScreenProps) => (
  <div {...attributes} className={className ? `tamb-box-screen ${className}` : 'tamb-box-screen'}>
    <img src={backdrops[theme]} alt="" aria-hidden draggable={false} />
    {children}
  </div>
);
