import { Switch as Primitive } from '@base-ui/react/switch';
import { classNames } from '../classNames.ts';

export const Switch = ({
  className,
  ...rest
}: Omit<Primitive.Root.Props, 'className'> & { className?: string }) => (
  <Primitive.Root data-slot="zellds-switch" className={classNames('zellds-switch', className)} {...rest}>
    <Primitive.Thumb className="zellds-switch-thumb" />
  </Primitive.Root>
);
