import type { Editor } from '@tiptap/core';
import {
  type FocusEvent,
  Fragment,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useSyncExternalStore,
} from 'react';
import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';
import { KitToolbar } from '../../platform/app-kit/buttons/KitToolbar.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { ToggleIconButton } from '../../platform/ui-kit/buttons/ToggleIconButton.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Kbd } from '../../platform/ui-kit/text/Kbd.tsx';
import '../../platform/ui-kit/floating/floatingSurface.css';
import { FOCUS_KEY } from './selectionTooltipKeybindings.ts';
import { type NormalizedToolbarAction, runToolbarAction } from './toolbarAction.ts';
import './toolbar.css';

const focusMoved = createTaskBoundaryPolicy({ name: 'selection-tooltip-blur' });

export interface SelectionTooltipProps {
  ref?: Ref<HTMLDivElement>;
  actions: readonly NormalizedToolbarAction[];
  'aria-label': string;
  editor: Editor;
  /** Takes the place of the actions. */
  children?: ReactNode;
  /** The focus went elsewhere than to the tooltip or the text. */
  onFocusLeave(): void;
}

export const TOOLTIP = 'selection-tooltip';

/** The actions beside what is selected in a document. */
export function SelectionTooltip({
  ref,
  actions,
  editor,
  children,
  onFocusLeave,
  ...attributes
}: SelectionTooltipProps) {
  const isInside = (element: Element | null, tooltip: Element) =>
    element !== null && (tooltip.contains(element) || editor.view.dom.contains(element));
  const onBlur = ({ currentTarget: tooltip, relatedTarget }: FocusEvent) => {
    if (relatedTarget) {
      if (!isInside(relatedTarget, tooltip)) onFocusLeave();
      return;
    }
    // What takes the focus may do so a moment later.
    focusMoved.arm(() => {
      if (tooltip.isConnected && !isInside(document.activeElement, tooltip)) onFocusLeave();
    });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    // The stage listens further out than React does.
    event.nativeEvent.stopImmediatePropagation();
    if (editor.isEditable) editor.commands.focus();
    else editor.view.dom.focus({ preventScroll: true });
  };
  const shared = {
    ...attributes,
    ref,
    className: 'ui-floating tamb-selection-tooltip',
    'data-component': TOOLTIP,
    'aria-keyshortcuts': FOCUS_KEY.ariaKeyShortcuts,
    onBlur,
    onKeyDown,
  };
  if (children)
    return (
      <div {...shared} role="group">
        {children}
      </div>
    );
  return (
    // A press would end the selection that it is about.
    <KitToolbar {...shared} outsideTabOrder onMouseDown={(event) => event.preventDefault()}>
      {actions.map((action, index) => {
        const before = actions[index - 1]?.group;
        return (
          <Fragment key={action.key}>
            {before && action.group && before !== action.group && <span role="separator" />}
            <SelectionTooltipButton action={action} editor={editor} />
          </Fragment>
        );
      })}
    </KitToolbar>
  );
}

function SelectionTooltipButton({ action, editor }: { action: NormalizedToolbarAction; editor: Editor }) {
  const isActive = useSyncExternalStore(
    (notify) => {
      editor.on('transaction', notify);
      return () => void editor.off('transaction', notify);
    },
    () => action.isActive?.(editor) ?? false,
  );
  const { label, icon, shortcut, disabled } = action;
  const run = () => void runToolbarAction(action, editor, 'button');
  if (action.presentation === 'icon-only' && icon)
    return (
      <Tooltip
        content={
          <>
            {label} {shortcut && <Kbd shortcut={shortcut} variant="bare" />}
          </>
        }
      >
        <ToggleIconButton
          size="md"
          icon={icon}
          aria-label={label}
          pressed={isActive}
          variant={isActive ? 'secondary' : 'ghost'}
          disabled={disabled}
          onPressedChange={run}
        />
      </Tooltip>
    );
  return (
    <Button
      size="sm"
      variant="ghost"
      leadingIcon={icon}
      disabled={disabled}
      aria-pressed={action.isActive && isActive}
      onClick={run}
    >
      {label} {shortcut && <kbd aria-hidden>{shortcut}</kbd>}
    </Button>
  );
}
