import { type ComponentPropsWithRef, createContext, type CSSProperties, type ReactNode } from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { useRequiredContext } from '../state/requiredContext.ts';
import './banner.css';
import { bannerGrid } from './grid.ts';
import { type RegisterSlot, useBannerSlotRegistry } from './slots.ts';

export type BannerSize = 'sm' | 'md';

export interface BannerContextValue {
  registerSlot: RegisterSlot;
  component: string;
  size: BannerSize;
  alignRails: boolean;
  monochromePrimary: boolean;
}

const BannerContext = createContext<BannerContextValue | null>(null);

export const useBanner = (part: string): BannerContextValue =>
  useRequiredContext(BannerContext, part, 'Tray.Banner');

export interface BannerLayoutProps extends ComponentPropsWithRef<'div'> {
  component: string;
  size?: BannerSize;
  /** The actions stand beside the text, also when there is a description. */
  inlineActions?: boolean;
  stackWhenNarrow?: boolean;
  actionsBelow?: boolean;
  /** Icon and close mark line up with the banner's inset, not with the edges of their boxes. */
  alignRails?: boolean;
  monochromePrimary?: boolean;
  surfaceStyle?: RootStyle;
  rootComponent?: string;
}

/** Parts say that they are there; the layout picks a grid that fits them. */
export function BannerLayout({
  component,
  size = 'md',
  inlineActions = false,
  stackWhenNarrow = true,
  actionsBelow = false,
  alignRails = false,
  monochromePrimary = true,
  surfaceStyle,
  rootComponent = component,
  className,
  style,
  children,
  ...attributes
}: BannerLayoutProps) {
  const { hasSlot, registerSlot } = useBannerSlotRegistry();
  // Until its parts have said that they are there, the banner has room for all: whoever measures it gets its height.
  const grid = bannerGrid(hasSlot('content') ? hasSlot : () => true);
  const mark = (isOn: boolean) => (isOn ? '' : undefined);
  return (
    <div
      {...attributes}
      {...composeStyle({ rootClass: 'ui-banner', styles: surfaceStyle, className, style })}
      data-component={rootComponent}
      data-size={size}
    >
      <div
        className="ui-banner__layout"
        data-component={`${component}-layout`}
        data-stacked={mark(actionsBelow || (hasSlot('description') && !inlineActions))}
        data-stacks-when-narrow={mark(stackWhenNarrow)}
        data-aligned-rails={mark(alignRails)}
        data-leading={mark(hasSlot('leading'))}
        data-close={mark(hasSlot('close-button'))}
        style={{ '--banner-inline': grid.inline, '--banner-stacked': grid.stacked } as CSSProperties}
      >
        <BannerContext value={{ registerSlot, component, size, alignRails, monochromePrimary }}>
          {children as ReactNode}
        </BannerContext>
      </div>
    </div>
  );
}
