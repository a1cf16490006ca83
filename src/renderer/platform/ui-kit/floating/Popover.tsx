import { Popover as Primitive } from '@base-ui/react/popover';
import { useRender } from '@base-ui/react/use-render';
import { createContext, type CSSProperties, type ReactElement, type ReactNode, useContext } from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { useRequiredContext } from '../state/requiredContext.ts';
import './floatingSurface.css';
import './Popover.css';
import { PopupPortal } from './PopupPortal.tsx';
import { type Placement, placePopup } from './placement.ts';
import { type PopupProps, useOpenState } from './useOpenState.ts';

const PopoverContext = createContext<PopupProps | null>(null);

export type PopoverRootProps = Omit<Primitive.Root.Props, 'actionsRef'>;

function Root({ open, defaultOpen, onOpenChange, modal = false, ...props }: PopoverRootProps) {
  const { rootProps, popupProps } = useOpenState('Popover.Root', { open, defaultOpen, onOpenChange });
  return (
    <PopoverContext value={popupProps}>
      <Primitive.Root {...props} {...rootProps} modal={modal} />
    </PopoverContext>
  );
}

export interface PopoverContentProps
  extends Pick<Primitive.Positioner.Props, 'anchor' | 'sticky'>,
    Pick<Primitive.Popup.Props, 'initialFocus' | 'finalFocus' | 'role' | 'aria-label'> {
  placement?: Placement;
  offset?: number;
  surfaceStyle?: RootStyle;
  positionerStyle?: CSSProperties;
  /** Tells one popover from another in reports and tests. */
  surfaceName?: string;
  children: ReactNode;
}

function Content({
  anchor,
  sticky,
  placement = 'bottom',
  offset = 8,
  surfaceStyle,
  positionerStyle,
  surfaceName,
  role = 'dialog',
  finalFocus,
  ...props
}: PopoverContentProps) {
  const popupProps = useRequiredContext(PopoverContext, 'Popover.Content', 'Popover.Root');
  return (
    <PopupPortal as={Primitive.Portal} layer="popover">
      {(layer) => (
        <Primitive.Positioner
          {...placePopup({ placement, offset })}
          anchor={anchor}
          sticky={sticky}
          style={{ ...layer.style, ...positionerStyle }}
          data-component="popover-positioner"
          data-surface-name={surfaceName}
        >
          <Primitive.Popup
            {...props}
            {...popupProps}
            finalFocus={finalFocus ?? popupProps.finalFocus}
            {...composeStyle({ rootClass: 'ui-floating ui-popover', styles: surfaceStyle })}
            role={role}
            data-component="popover-popup"
            data-surface-name={surfaceName}
          />
        </Primitive.Positioner>
      )}
    </PopupPortal>
  );
}

export interface PopoverTextProps {
  render?: ReactElement;
  rootStyle?: RootStyle;
  children: ReactNode;
}

/** Names the popover. Outside of one, it is only a heading of the same look. */
const Title = ({ rootStyle, ...props }: PopoverTextProps) => (
  <PopoverText
    {...props}
    {...composeStyle({ rootClass: 'ui-popover__title', styles: rootStyle })}
    part={Primitive.Title}
    tag="h2"
    data-component="popover-title"
  />
);

const Description = ({ rootStyle, ...props }: PopoverTextProps) => (
  <PopoverText
    {...props}
    {...composeStyle({ rootClass: 'ui-popover__description', styles: rootStyle })}
    part={Primitive.Description}
    tag="p"
    data-component="popover-description"
  />
);

interface PartProps {
  part: typeof Primitive.Title | typeof Primitive.Description;
  tag: 'h2' | 'p';
  render?: ReactElement;
}

function PopoverText({ part: Part, tag, render, ...props }: PartProps) {
  const isInPopover = useContext(PopoverContext) !== null;
  const plain = useRender({ defaultTagName: tag, render, props, enabled: !isInPopover });
  return isInPopover ? <Part {...props} render={render} /> : plain;
}

export const Popover = { Root, Trigger: Primitive.Trigger, Content, Title, Description };
