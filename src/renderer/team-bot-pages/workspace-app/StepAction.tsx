import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { KitDialogAction, type KitDialogActionProps } from '../../platform/app-kit/dialog/actions.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';

interface StepActionProps
  extends Pick<KitDialogActionProps, 'variant' | 'disabled' | 'destructive' | 'aria-describedby'> {
  label: MessageId;
  values?: Record<string, string>;
  /** The browser opens. */
  isOutside?: boolean;
  onPress(): unknown;
}

/** A button in the footer of an app's dialog. */
export function StepAction({ label, values, isOutside = false, onPress, ...action }: StepActionProps) {
  const say = useTranslate();
  return (
    <KitDialogAction
      {...action}
      {...(isOutside && { trailingIcon: 'link-external' })}
      onClick={() => void onPress()}
    >
      {say(label, values)}
    </KitDialogAction>
  );
}
