import { Combobox as Primitive } from '@base-ui/react/combobox';
import {
  type ReactNode,
  type Ref,
  useContext,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
} from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { InputGroup } from '../fields/InputGroup.tsx';
import { Icon } from '../icon/Icon.tsx';
import { InputRow } from '../menu/InputRow.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { BusySpinner } from './BusySpinner.tsx';
import { handleSearchKey } from './inputKeys.ts';
import { text } from './messages.ts';
import { BusyContext, SearchMenuContext } from './searchMenuContext.ts';

export interface SearchMenuInputProps {
  placeholder?: string;
  leading?: ReactNode;
  'aria-label'?: string;
  /** False for a menu that is as wide as its rows, whatever the field needs. */
  sizesPopup?: boolean;
  ref?: Ref<HTMLInputElement>;
}

/** Keeps the focus while the arrow keys move through the rows. */
export function SearchMenuInput({
  placeholder,
  leading = <Icon name="search" aria-hidden />,
  'aria-label': label,
  sizesPopup = true,
  ref,
}: SearchMenuInputProps) {
  const say = useTranslate();
  const menu = useRequiredContext(SearchMenuContext, 'SearchMenu.Input', 'SearchMenu.Root');
  const { inputRef, listRef } = menu;
  const isBusy = useContext(BusyContext);
  useImperativeHandle(ref, () => inputRef.current!);

  // A menu can gain and lose its field while it is open; the keys must go on working.
  const focusList = useEffectEvent(() => listRef.current?.focus({ preventScroll: true }));
  useLayoutEffect(() => {
    const input = inputRef.current!;
    if (listRef.current?.contains(document.activeElement)) input.focus({ preventScroll: true });
    return () => {
      if (document.activeElement === input) focusList();
    };
  }, [inputRef, listRef]);

  return (
    <div
      className="ui-menu__header ui-search-menu__input"
      data-component="search-menu-input"
      data-sizes-popup={sizesPopup}
    >
      <InputRow
        scope="search-menu-input"
        leading={leading}
        trailing={
          isBusy !== undefined && (
            <span data-component="search-menu-input-trailing">{isBusy && <BusySpinner />}</span>
          )
        }
      >
        <Primitive.Input
          ref={inputRef}
          render={<InputGroup.Input />}
          placeholder={placeholder ?? say(text.search)}
          aria-label={label ?? say(text.searchItems)}
          autoComplete="off"
          onKeyDown={(event) => handleSearchKey(event, menu)}
        />
      </InputRow>
    </div>
  );
}
