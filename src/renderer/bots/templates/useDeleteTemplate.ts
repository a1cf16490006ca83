import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import { TEMPLATES_AREA } from '../../client/templates/templateReads.ts';
import { useClient } from '../../client/useClient.tsx';
import { confirmDialog } from '../../platform/app-kit/dialog/ask.ts';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Asks first. True once the template is gone. */
export function useDeleteTemplate(): (template: BotTemplate) => Promise<boolean> {
  const say = useTranslate();
  const { botTemplates } = useClient();
  return (template) =>
    confirmDialog({
      title: say(text.deleteTitle, { name: template.name }),
      description: say(text.deleteDescription),
      confirmLabel: say(text.delete),
      pendingLabel: say(text.deleting),
      destructive: true,
      initialFocus: 'cancel',
      perform: () =>
        botTemplates.remove(template).catch((error: unknown) => {
          captureError(error, { area: TEMPLATES_AREA, level: 'warning' });
          return say(text.deleteFailed);
        }),
    });
}
