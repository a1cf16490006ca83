import { Separator } from '@base-ui/react/separator';
import { type ComponentPropsWithRef, createElement } from 'react';
import './Divider.css';

export interface DividerProps extends Omit<ComponentPropsWithRef<'div'>, 'className'> {
  as?: 'hr' | 'div' | 'li' | 'span';
  orientation?: 'horizontal' | 'vertical';
  /** The room on both sides of the line. */
  spacing?: 'none' | 'default' | 'lg';
  className?: string;
}

export function Divider({
  as = 'hr',
  orientation = 'horizontal',
  spacing = 'default',
  className,
  ...attributes
}: DividerProps) {
  return (
    <Separator
      {...attributes}
      render={createElement(as)}
      orientation={orientation}
      role={attributes['aria-hidden'] ? undefined : 'separator'}
      className={className ? `ui-divider ${className}` : 'ui-divider'}
      data-spacing={spacing}
    />
  );
}
