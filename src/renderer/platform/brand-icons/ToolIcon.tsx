import type { CSSProperties } from 'react';
import { initialsOf } from '../app-kit/avatar/initialsOf.ts';
import { builtinColor, builtinIcon } from './builtinIcons.ts';
import { type LoadedLogo, useLogo } from './logoLoader.ts';
import { readableOn } from './readableOn.ts';
import { renderBuiltinIcon } from './renderBuiltinIcon.tsx';
import type { IconReference } from './resolver.ts';
import './ToolIcon.css';

export interface ToolIconProps extends IconReference {
  name: string;
  /** In pixels. */
  size: number;
  /** The plate's colour for icons that bring no plate, in place of the kit's. */
  tint?: string;
  /** How the plate is set off from what it lies on. */
  frame?: 'plain' | 'raised' | 'setup';
}

const ratios = { radius: 0.25, inner: 0.6, text: 0.46 };
/** What the kit's plate looks like in each theme. */
const plate = { light: '#f2f1ef', dark: '#29292a' };

/** A connector, a plugin or a tool: its logo on a plate, or else the first letter of its name. */
export function ToolIcon({ iconId, iconUrl, name, size, tint, frame = 'plain' }: ToolIconProps) {
  const logo = useLogo(iconUrl);
  const icon = !iconUrl && iconId ? builtinIcon(iconId) : undefined;
  const brand = !iconUrl && iconId ? builtinColor(iconId) : undefined;
  const ink = brand && readableOn(brand, plate, 3);
  const style: CSSProperties = {
    width: size,
    height: size,
    borderRadius: Math.round(size * ratios.radius),
    fontSize: size * ratios.text,
    background: logo?.plating?.plate ?? tint,
    color: ink && `light-dark(${ink.light}, ${ink.dark})`,
  };
  const innerSize = Math.round(size * ratios.inner);
  return (
    <span className="tamb-tool-icon tamb-tool-icon--plate" data-frame={frame} style={style} aria-hidden>
      {logo ? (
        <Logo logo={logo} innerSize={innerSize} />
      ) : icon ? (
        renderBuiltinIcon(icon, undefined, innerSize)
      ) : (
        initialsOf({ name }).slice(0, 1)
      )}
    </span>
  );
}

function Logo({ logo: { src, plating }, innerSize }: { logo: LoadedLogo; innerSize: number }) {
  const percent = (share: number) => `${share * 100}%`;
  const style: CSSProperties = plating
    ? {
        position: 'absolute',
        left: percent(plating.placement.left),
        top: percent(plating.placement.top),
        width: percent(plating.placement.width),
        height: percent(plating.placement.height),
      }
    : { width: innerSize, height: innerSize, objectFit: 'contain' };
  return <img src={src} alt="" decoding="async" draggable={false} style={style} />;
}
