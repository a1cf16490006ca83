import { useLabelableContext } from '@base-ui/react/internals/labelable-provider';
import { Select as Primitive } from '@base-ui/react/select';
import type { KeyboardEvent, ReactNode } from 'react';
import { useChoiceByTab } from '../../../../foundation/page/useChoiceByTab.ts';
import { useTranslate } from '../../messages/useTranslate.ts';
import { composeStyle } from '../styling/composeStyle.ts';
import { ControlDefaults, useControlDefaults } from '../state/controlDefaults.tsx';
import '../floating/floatingSurface.css';
import { PopupPortal } from '../floating/PopupPortal.tsx';
import { placePopup } from '../floating/placement.ts';
import '../menu/Menu.css';
import { text } from '../messages.ts';
import { useRequiredContext } from '../state/requiredContext.ts';
import { ScrollArea } from '../scroll-area/ScrollArea.tsx';
import './Select.css';
import { SelectContext, type SelectState } from './selectContext.ts';

export function SelectContent({ children }: { children: ReactNode }) {
  const select = useRequiredContext(SelectContext, 'Select.Content', 'Select.Root');
  const { placement = 'bottom-start', offset = 4, collisionSide = 'flip' } = select;
  const defaults = useControlDefaults();
  const menuSize = select.menuSize ?? defaults?.menuSize ?? 'md';
  const place = placePopup({ placement, offset });
  const name = useListName(select);
  const chooseByTab = useChoiceByTab();
  const leaveByTab = (event: KeyboardEvent) => {
    if (!chooseByTab(event)) return;
    // From the trigger, the browser goes on to the next field.
    if (select.finalFocus) event.preventDefault();
    else select.trigger.current?.focus();
  };
  return (
    <PopupPortal as={Primitive.Portal} layer="popover">
      {(layer) => (
        <>
          <Primitive.Backdrop
            className="ui-menu-backdrop"
            data-component="select-backdrop"
            style={{ zIndex: layer.zIndex === null ? undefined : layer.zIndex - 1 }}
          />
          <Primitive.Positioner
            {...place}
            anchor={select.anchor}
            collisionAvoidance={{ ...place.collisionAvoidance, side: collisionSide }}
            alignItemWithTrigger={false}
            style={layer.style}
            data-component="select-positioner"
          >
            <Primitive.Popup
              // The primitive only hides the options. A question that one of them raised would give the focus back to
              // the hidden option, and so to nothing, instead of the trigger.
              key={select.closings}
              {...select.popupProps}
              finalFocus={select.finalFocus ?? select.popupProps.finalFocus}
              {...composeStyle({
                rootClass: 'ui-floating ui-menu ui-select',
                styles: [{ width: widthOf(select) }, select.contentStyle],
              })}
              data-component="select-popup"
              data-size={menuSize}
            >
              <ControlDefaults menuSize={menuSize}>
                <ScrollArea className="ui-menu__rows" maxHeight="var(--available-height)">
                  <Primitive.List {...name} onKeyDownCapture={select.choosesByTab ? leaveByTab : undefined}>
                    {children}
                  </Primitive.List>
                </ScrollArea>
              </ControlDefaults>
            </Primitive.Popup>
          </Primitive.Positioner>
        </>
      )}
    </PopupPortal>
  );
}

const widthOf = ({ matchAnchorWidth, contentWidth }: SelectState) =>
  matchAnchorWidth ? 'var(--anchor-width)' : contentWidth;

function useListName({ ariaLabel, ariaLabelledBy }: SelectState) {
  const say = useTranslate();
  const { labelId } = useLabelableContext();
  const labelledBy = ariaLabelledBy ?? labelId;
  return labelledBy
    ? { 'aria-labelledby': labelledBy }
    : { 'aria-label': ariaLabel ?? say(text.selectOption) };
}
