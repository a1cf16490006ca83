import { type ReactNode, useId } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../platform/ui-kit/choices/Checkbox.tsx';
import { text } from './messages.ts';

export interface TickRowProps {
  title: string;
  detail?: string;
  isTicked: boolean;
  /** The Bot has it already. */
  isDone?: boolean;
  isDisabled: boolean;
  onTick(isTicked: boolean): void;
  icon?: ReactNode;
  trailing?: ReactNode;
  /** Stands below the title. */
  children?: ReactNode;
}

export const TickList = ({ children }: { children: ReactNode }) => (
  <ul className="tamb-setup-rows">{children}</ul>
);

export function TickRow({
  title,
  detail,
  isTicked,
  isDone,
  isDisabled,
  onTick,
  icon,
  trailing,
  children,
}: TickRowProps) {
  const say = useTranslate();
  const id = useId();
  return (
    <li className="tamb-setup-row">
      <label>
        <Checkbox
          checked={isTicked}
          disabled={isDisabled}
          aria-labelledby={`${id}-title`}
          aria-describedby={detail ? `${id}-detail` : undefined}
          onCheckedChange={onTick}
        />
        {icon}
        <span className="tamb-setup-row__words">
          <bdi id={`${id}-title`}>{title}</bdi>
          {detail && (
            <bdi id={`${id}-detail`} className="tamb-setup-row__detail">
              {detail}
            </bdi>
          )}
        </span>
      </label>
      {isDone && <span className="tamb-setup-row__detail">{say(text.added)}</span>}
      {trailing}
      {children && <div className="tamb-setup-row__below">{children}</div>}
    </li>
  );
}
