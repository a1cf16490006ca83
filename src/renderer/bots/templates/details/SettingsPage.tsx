import { useEffect } from 'react';
import { type BotTemplate, visibilityOnceActive } from '../../../../foundation/model/bots/botTemplate.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitNotice } from '../../../platform/app-kit/banner/KitNotice.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text as shared } from '../messages.ts';
import { useDeleteTemplate } from '../useDeleteTemplate.ts';
import { VisibilityChoice } from '../VisibilityChoice.tsx';
import { text } from './messages.ts';

export function SettingsPage({ template, onDeleted }: { template: BotTemplate; onDeleted(): void }) {
  const say = useTranslate();
  const { botTemplates } = useClient();
  const { shareId } = template;
  useEffect(() => reportOutcome('bot-templates', botTemplates.rereadShare(shareId)), [botTemplates, shareId]);
  const change = useAction(botTemplates.setVisibility);
  const deleteTemplate = useDeleteTemplate();
  const visibility = change.pendingArgs?.[1] ?? visibilityOnceActive(template);
  return (
    <>
      {visibility && (
        <VisibilityChoice value={visibility} onChange={(chosen) => change.dispatch(shareId, chosen)} />
      )}
      {change.failure != null && (
        <KitNotice role="alert" sentiment="danger" title={say(text.visibilityFailed)} />
      )}
      <div className="tamb-template-visibility">
        <KitText level="body2" color="secondary">
          {say(text.deleteHint)}
        </KitText>
        <Button
          tone="danger"
          onClick={() => void deleteTemplate(template).then((isGone) => isGone && onDeleted())}
        >
          {say(shared.deleteTemplate)}
        </Button>
      </div>
    </>
  );
}
