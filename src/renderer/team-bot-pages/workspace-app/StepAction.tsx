import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { KitDialogAction, type KitDialogActionProps } from '../../platform/app-kit/dialog/actions.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';

interface StepActionProps
  extends Pick<KitDialogActionProps, 'variant' | 'disabled' | 'destructive' | 'aria-describedby'> {
  label: MessageId;
  values?: Record<string, string>;
  /** A press opens the browser. */
  isOutside?: boolean;
  /**
   * It comes up by itself, and a press asks somebody again: one that was meant for what was there before doesn't count.
   */
  needsLook?: boolean;
  onPress(): unknown;
}

/** A button in the footer of an app's dialog. */
export function StepAction({
  label,
  values,
  isOutside = false,
  needsLook = false,
  onPress,
  ...action
}: StepActionProps) {
  const say = useTranslate();
  const { ref, accepts } = usePressGuard({ about: label });
  return (
    <KitDialogAction
      {...action}
      {...(isOutside && { trailingIcon: 'link-external' })}
      {...(needsLook && { ref })}
      onClick={(event) => {
        if (!needsLook || accepts(event)) void onPress();
      }}
    >
      {say(label, values)}
    </KitDialogAction>
  );
}
