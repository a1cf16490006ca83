import { KitMenu } from '../platform/app-kit/floating/KitMenu.tsx';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useRestartQuestion } from './useUpdateRestart.ts';
import { useUpdateStatus } from './useUpdateStatus.ts';

/** In the account menu, while an update is ready. */
export function UpdateMenuItem() {
  const say = useTranslate();
  const state = useUpdateStatus()?.state;
  const ask = useRestartQuestion('account_menu');
  if (state?.type !== 'ready') return null;
  const { version } = state;
  return (
    <KitMenu.Item
      description={say(text.version, { version })}
      onSelect={() => reportOutcome('update-restart', ask(version))}
    >
      {say(text.restartToUpdate)}
    </KitMenu.Item>
  );
}
