import { useEffect } from 'react';
import { useDashboardActionInvoker } from '../../client/usage/dashboardActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { AppIcon } from '../../platform/app-kit/icons/AppIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';
import type { PlanAction, PlanBlock } from './model/blocks.ts';
import { useBillingPage } from './useBillingPage.ts';
import { UsageRow } from './UsageRow.tsx';

export interface PlanRowProps {
  label: string;
  hint: string | null;
  action: PlanAction | null;
  anchor: PlanBlock['anchor'];
  aliasAnchors?: PlanBlock['aliasAnchors'];
}

/** A plan, or what a larger one gives, with the button that leads there. */
export function PlanRow({ label, hint, action, anchor, aliasAnchors }: PlanRowProps) {
  const { click, stateOf } = useDashboardActionInvoker();
  const { suggestedPlan } = useClient();
  const isSuggested = Boolean(action?.suggestedBy);
  // A user who later comes back by themselves wasn't sent here for a plan.
  useEffect(() => (isSuggested ? () => suggestedPlan.set(null) : undefined), [isSuggested, suggestedPlan]);
  const { isPending, notice } = stateOf(action?.key ?? '');
  const isError = notice?.tone === 'error';
  return (
    <div className="tamb-usage-plan" data-suggested={isSuggested || undefined}>
      <UsageRow
        anchorId={anchor}
        {...(aliasAnchors && { aliasAnchorIds: aliasAnchors })}
        label={<bdi>{label}</bdi>}
        description={notice && !isError ? notice.text : hint}
        note={isError ? { isError, text: notice.text } : null}
      >
        {action && (
          <Button
            variant={action.emphasis}
            disabled={action.cta.disabled}
            isPending={isPending}
            onClick={() => click(action.key, action.cta)}
          >
            {action.withOrvoMark && <AppIcon sizePx={12} />}
            {action.label}
          </Button>
        )}
      </UsageRow>
    </div>
  );
}

export const EnterprisePlanRow = () => {
  const say = useTranslate();
  return <SettingLine label={say(text.enterprisePlan)} description={say(text.enterprisePlanDetail)} />;
};

export function BillingRow({ url, description }: { url: string; description: string }) {
  const say = useTranslate();
  const openPage = useBillingPage();
  return (
    <UsageRow anchorId="billing" label={say(text.billing)} description={description}>
      <Button onClick={() => openPage(url)}>{say(text.manageBilling)}</Button>
    </UsageRow>
  );
}

/** For accounts that can join their plans. */
export function UnifyBanner({ href }: { href: string }) {
  const say = useTranslate();
  const openPage = useBillingPage();
  return (
    <div className="tamb-settings-section__card tamb-usage-unify">
      <SettingLine label={say(text.unifyTitle)} description={say(text.unifyDetail)}>
        <Button variant="primary" onClick={() => openPage(href)}>
          {say(text.seePlans)}
        </Button>
      </SettingLine>
    </div>
  );
}
