import type { ReactNode } from 'react';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface DesktopControl {
  hasControl: boolean;
  isHintShown: boolean;
  buttons: ReactNode;
}

export function ComputerControlBar({ control }: { control: DesktopControl }) {
  const { hasControl, isHintShown, buttons } = control;
  const say = useTranslate();
  return (
    <footer className="tamb-computer-control-bar">
      <p aria-live="polite" data-has-control={hasControl || undefined}>
        <Icon name={hasControl ? 'window-pointer-arrow' : 'eye'} aria-hidden />
        <span>{say(hasControl ? text.inControl : text.watching)}</span>
        {isHintShown && <small>{say(text.leaveHint)}</small>}
      </p>
      <div>{buttons}</div>
    </footer>
  );
}

export const StepListToggle = (props: {
  label: string;
  isShown: boolean;
  onShownChange(isShown: boolean): void;
}) => (
  <Button
    variant={props.isShown ? 'secondary' : 'ghost'}
    leadingIcon="list-checks"
    aria-pressed={props.isShown}
    // The desktop keeps the keyboard.
    onMouseDown={(event) => event.preventDefault()}
    onClick={() => props.onShownChange(!props.isShown)}
  >
    {props.label}
  </Button>
);
