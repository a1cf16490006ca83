import { useShowToast } from '../client/notices/Toasts.tsx';
import { useClient } from '../client/useClient.tsx';
import { captureError } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface MeetingLeave {
  title: string;
  /** The meeting hasn't begun. */
  isScheduled: boolean;
  leave(): Promise<'left' | 'was-over'>;
}

/** Asks before a Bot leaves a meeting. A failure shows in the question, which stays open for another try. */
export function useMeetingLeaveConfirm(): (meeting: MeetingLeave) => void {
  const say = useTranslate();
  const showToast = useShowToast();
  const { alert } = useClient();
  return ({ title, isScheduled, leave }) => {
    const words = isScheduled
      ? {
          title: say(text.cancelTitle, { title }),
          description: say(text.cancelDetail),
          confirmLabel: say(text.cancel),
          pendingLabel: say(text.cancelling),
          cancelLabel: say(text.keep),
        }
      : {
          title: say(text.quitTitle, { title }),
          description: say(text.quitDetail),
          confirmLabel: say(text.quit),
          pendingLabel: say(text.quitting),
          cancelLabel: say(text.stay),
        };
    void alert.alert({
      kind: 'confirm',
      destructive: true,
      ...words,
      async perform() {
        try {
          const outcome = await leave();
          if (outcome === 'was-over') showToast({ kind: 'info', text: say(text.wasOver, { title }) });
          return null;
        } catch (error) {
          captureError(error, { area: 'meetings', level: 'warning' });
          return say(isScheduled ? text.cancelFailed : text.quitFailed, { title });
        }
      },
    });
  };
}
