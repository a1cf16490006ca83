import type { ReactNode } from 'react';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface DesktopControl {
  /** What the user's keys do. Without a picture they do nothing. */
  state: 'in-control' | 'watching' | 'no-picture';
  buttons: ReactNode;
}

const CONTROL_TEXTS = {
  'in-control': text.inControl,
  watching: text.watching,
  'no-picture': text.notConnected,
} as const;

export function ComputerControlBar({ control }: { control: DesktopControl }) {
  const { state, buttons } = control;
  const say = useTranslate();
  const hasControl = state === 'in-control';
  return (
    <footer className="tamb-computer-control-bar">
      <p aria-live="polite" data-has-control={hasControl || undefined}>
        <Icon name={hasControl ? 'window-pointer-arrow' : 'eye'} aria-hidden />
        <span>{say(CONTROL_TEXTS[state])}</span>
        {hasControl && <small>{`${say(text.typeHint)} · ${say(text.leaveHint)}`}</small>}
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
