import type { ReactNode } from 'react';
import {
  BOT_TEMPLATE_SHARE_ID_PATTERN,
  type BotTemplate,
} from '../../../../foundation/model/bots/botTemplate.ts';
import { TEMPLATES_AREA } from '../../../client/templates/templateReads.ts';
import {
  useBotTemplateVersion,
  usePrefetchTemplateVersion,
  useVersionRead,
} from '../../../client/templates/useBotTemplate.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitNotice } from '../../../platform/app-kit/banner/KitNotice.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitDialogActions } from '../../../platform/app-kit/dialog/actions.tsx';
import { KitDialog } from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { KitSpinner } from '../../../platform/app-kit/status/activity.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text as shared } from '../messages.ts';
import { TemplateMark } from '../TemplateMark.tsx';
import { TemplateShareAction } from '../TemplateShareAction.tsx';
import { useTemplateShare } from '../useTemplateShare.ts';
import { text } from './messages.ts';
import { SettingsPage } from './SettingsPage.tsx';
import { TemplateDetails } from './TemplateDetails.tsx';

interface DetailsDialogProps {
  template: BotTemplate;
  onClose(): void;
  sourceAgentId?: string | undefined;
  /** Stands beside the one that shares the template. */
  action?: ReactNode;
}

export function BotTemplateDetailsDialog(props: DetailsDialogProps) {
  const { template: opened, onClose, sourceAgentId, action } = props;
  usePrefetchTemplateVersion(opened.shareId, opened.version);
  const template = { ...useBotTemplateVersion(opened), ...(sourceAgentId && { sourceAgentId }) };
  const share = useTemplateShare(template);
  const hasSettings = BOT_TEMPLATE_SHARE_ID_PATTERN.test(template.shareId);
  return (
    <KitDialog open size="md" isAnimated onClose={onClose}>
      <TemplateDetails
        template={template}
        mark={<TemplateMark template={template} isMarkLive spinSignal={share.spinSignal} />}
        note={<ContentStatus template={opened} />}
        settings={hasSettings && <SettingsPage template={template} onDeleted={onClose} />}
      />
      <KitDialogActions>
        {action}
        <TemplateShareAction share={share} variant="primary" />
      </KitDialogActions>
    </KitDialog>
  );
}

function ContentStatus({ template }: { template: BotTemplate }) {
  const say = useTranslate();
  const { botTemplates } = useClient();
  const { shareId, version } = template;
  const status = useVersionRead(template)?.status;
  if (version === undefined || status === 'ready') return null;
  if (status !== 'failed')
    return (
      <div className="tamb-template-details__state" role="status" aria-label={say(text.loading)}>
        <KitSpinner size="sm" />
      </div>
    );
  const retry = () => reportOutcome(TEMPLATES_AREA, botTemplates.prefetchVersion(shareId, version));
  return (
    <KitNotice
      role="alert"
      sentiment="danger"
      title={say(text.contentFailed)}
      actions={<Button onClick={retry}>{say(shared.tryAgain)}</Button>}
    />
  );
}
