import { useEffect } from 'react';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';

/** The offer of a plan for all products, or how the merge that it brought is coming along. */
export function UnifiedPlanCards() {
  const { usageSummary } = useClient();
  useEffect(() => void usageSummary.load(), [usageSummary]);
  const { unifiedPlanMigration: offer, unifyPendingMerge: merge } =
    shownValue(useStore(usageSummary.snapshots)) ?? {};
  if (merge) return <UnifiedPlanMergeCard state={merge.state} />;
  return offer && <UnifiedPlanMigrationCard url={offer.url} />;
}

function UnifiedPlanMigrationCard({ url }: { url: string }) {
  const say = useTranslate();
  const { usageSummary } = useClient();
  const openLink = useLinkOpener();
  return (
    <div data-tamb-unified-plan-migration="">
      <SettingsSection anchorId="unified-plan">
        <SettingLine label={say(text.unifiedPlan)} description={say(text.unifiedPlanDetail)}>
          <Button
            variant="primary"
            size="sm"
            onClick={() => {
              usageSummary.expectChange();
              openLink(url);
            }}
          >
            {say(text.seePlans)}
          </Button>
        </SettingLine>
      </SettingsSection>
    </div>
  );
}

function UnifiedPlanMergeCard({ state }: { state: string }) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  const isDelayed = state === 'delayed';
  return (
    <div data-tamb-unify-pending-merge={state}>
      <SettingsSection anchorId="unified-plan">
        <SettingLine
          label={say(isDelayed ? text.mergeDelayed : text.merging)}
          description={say(isDelayed ? text.mergeDelayedDetail : text.mergingDetail)}
        >
          {isDelayed && (
            <Button size="sm" onClick={() => openLink(outsideAddresses.support)}>
              {say(text.contactSupport)}
            </Button>
          )}
        </SettingLine>
      </SettingsSection>
    </div>
  );
}
