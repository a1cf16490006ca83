import { useId } from 'react';
import { useAction } from '../client/actions/useAction.ts';
import { useShowToast } from '../client/notices/Toasts.tsx';
import { useClient } from '../client/useClient.tsx';
import { KitSelect } from '../platform/app-kit/fields/KitSelect.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../platform/app-kit/info-pane/sections.tsx';
import { SettingsField } from '../platform/app-kit/info-pane/SettingsField.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import './settingsRows.css';

type ApprovalMode = 'default' | 'read-only';

/** Undefined until the server has sent it, and for groups and Bots in the box, which have no such setting. */
const useApprovalMode = (agentId: string): ApprovalMode | undefined =>
  useStoreSelector(
    useClient().roster.snapshots,
    ({ agentsById }) => agentsById.get(agentId)?.botAutoReview?.approvalMode,
  );

function BotApprovalModeControl({ agentId, layout }: { agentId: string; layout: 'card' | 'pane' }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { roster } = useClient();
  const mode = useApprovalMode(agentId);
  const save = useAction((approvalMode: ApprovalMode) => roster.setBotAutoReview(agentId, { approvalMode }));

  async function choose(chosen: ApprovalMode) {
    if (!(await save.attempt(chosen))) showToast({ kind: 'error', text: say(text.approvalsNotSaved) });
  }

  return <ApprovalModeField {...{ layout, mode }} isSaving={save.isPending} onChoose={choose} />;
}

export interface ApprovalModeFieldProps {
  layout: 'card' | 'pane';
  /** Undefined while it is loading. */
  mode: ApprovalMode | undefined;
  isSaving: boolean;
  onChoose(chosen: ApprovalMode): void;
}

export function ApprovalModeField({ layout, mode, isSaving, onChoose }: ApprovalModeFieldProps) {
  const say = useTranslate();
  const labelId = useId();
  const isDisabled = isSaving || mode === undefined;
  const description = isSaving ? say(text.savingApprovals) : mode === 'read-only' && say(text.readOnlyMeans);
  return (
    <SettingsField layout={layout} label={say(text.approvals)} labelId={labelId} description={description}>
      <KitSelect<ApprovalMode>
        ariaLabelledBy={labelId}
        size="sm"
        hug
        placement="bottom-end"
        options={[
          { value: 'default', label: say(text.autoApprovals) },
          { value: 'read-only', label: say(text.readOnlyApprovals) },
        ]}
        value={mode ?? null}
        disabled={isDisabled}
        onValueChange={(chosen) => chosen && chosen !== mode && !isDisabled && onChoose(chosen)}
      />
    </SettingsField>
  );
}

export function BotPermissionsSection({ agentId }: { agentId: string }) {
  const say = useTranslate();
  const titleId = useId();
  if (useApprovalMode(agentId) === undefined) return null;
  return (
    <InfoPaneSection heading={say(text.permissions)} headingId={titleId}>
      <InfoPaneCardList labelledBy={titleId}>
        <BotApprovalModeControl agentId={agentId} layout="pane" />
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}
