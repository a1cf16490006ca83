import type { AccountCta, AccountUsageSummary } from '../../../../contracts/host/usage.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { usageActionKey } from '../../../../foundation/model/accounts/usageAction.ts';
import { text } from '../messages.ts';
import { type BillingLink, billingLinkOf, isSameAddress, leadsToBilling } from './billingLink.ts';
import type { AdditionalUsageBlock, PlanAction, PlanBlock, UsageBlock } from './blocks.ts';
import { canManageOnDemand, type UsageFacts } from './facts.ts';

/** Joining the user's plans is offered by a banner of its own, without a button among the plans. */
const UNIFY = 'unify';
const SUPER_ORVO = 'super-orvo';

export const isButtonless = ({ kind }: AccountCta): boolean => kind === UNIFY;
export const isSuperOrvoLink = ({ kind }: AccountCta): boolean => kind === SUPER_ORVO;

export const unifyBannerHref = ({ upgradeCtas }: AccountUsageSummary): string | null =>
  upgradeCtas.flatMap(({ kind, action }) =>
    kind === UNIFY && action.kind === 'open-url' ? [action.url] : [],
  )[0] ?? null;

export const ctaKey = ({ label, action }: AccountCta): string => usageActionKey({ ...action, label });

export const planNameOf = ({ say }: Texts, summary: AccountUsageSummary): string =>
  summary.unifiedPlanName ?? summary.orvoPlanLabel ?? summary.mivrenPlanName ?? say(text.yourPlan);

export const planDescriptionOf = (
  { say }: Texts,
  { includedUsageSuperOrvoPlan: plan }: AccountUsageSummary,
): string | null => (plan ? say(text.includedWith, { plan }) : null);

/** Adds to a repeated key the number of its earlier uses. */
export function createKeyCounter(): (key: string) => string {
  const uses = new Map<string, number>();
  return (key) => {
    const earlier = uses.get(key) ?? 0;
    uses.set(key, earlier + 1);
    return earlier === 0 ? key : `${key}#${earlier}`;
  };
}

/** The words for an offer that has none. Only the first such offer gets them. */
export function createSupportingTexts({ say }: Texts): (cta: AccountCta) => string | null {
  let spare: string | null = say(text.moreUsage);
  return ({ supportingText }) => {
    if (supportingText !== null) return supportingText;
    const given = spare;
    spare = null;
    return given;
  };
}

export function myPlanBlocksOf(
  texts: Texts,
  facts: UsageFacts,
  additionalUsage: AdditionalUsageBlock | null,
): UsageBlock[] {
  const { summary, suggestedPlan, spendingDashboardUrl } = facts;
  const offers = summary.upgradeCtas.filter((cta) => !isButtonless(cta));
  const hasButtonless = offers.length < summary.upgradeCtas.length;
  const suggestedIndex = suggestedPlan === null ? -1 : offers.findIndex((cta) => isNamed(cta, suggestedPlan));
  const anchoredIndex = Math.max(0, suggestedIndex);
  const anchorAt = (index: number) => (index === anchoredIndex ? 'plan' : null);
  const benefitOf = createSupportingTexts(texts);
  const keyOf = createKeyCounter();
  const actionOf = (cta: AccountCta, index: number): PlanAction => ({
    key: keyOf(ctaKey(cta)),
    cta,
    label: cta.label,
    emphasis: index === 0 ? 'primary' : 'secondary',
    withOrvoMark: isSuperOrvoLink(cta),
    suggestedBy: index === suggestedIndex ? suggestedPlan : null,
  });

  const [first, ...further] = offers;
  const description = planDescriptionOf(texts, summary);
  const head: PlanBlock = {
    kind: 'plan',
    name: planNameOf(texts, summary),
    description: hasButtonless || !first ? description : (description ?? benefitOf(first)),
    action: first ? actionOf(first, 0) : null,
    anchor: anchorAt(0),
    aliasAnchors: [],
  };
  const offerBlocks = further.map((cta, index): UsageBlock => {
    const action = actionOf(cta, index + 1);
    return {
      kind: 'offer',
      key: action.key,
      benefit: benefitOf(cta) ?? action.label,
      action,
      anchor: anchorAt(index + 1),
    };
  });

  const link = billingLinkOf(summary, {
    managesOnDemand: canManageOnDemand(facts),
    dashboardUrl: spendingDashboardUrl,
  });
  const folded = link && foldBilling(texts, head, link);
  const isShownBelow =
    additionalUsage?.kind === 'on-demand-enable' &&
    link !== null &&
    isSameAddress(additionalUsage.dashboardUrl, link.url);
  const billing: UsageBlock[] =
    link && !folded && !isShownBelow
      ? [
          {
            kind: 'billing',
            url: link.url,
            description: texts.say(link.purpose === 'billing' ? text.planAndInvoices : text.onDemandOnMivren),
          },
        ]
      : [];
  return [folded ?? head, ...offerBlocks, ...billing];
}

const isNamed = ({ kind, label }: AccountCta, plan: string): boolean =>
  [kind, label].some((name) => name?.toLowerCase() === plan.toLowerCase());

/** Two buttons to one page would be one too many. */
function foldBilling({ say }: Texts, head: PlanBlock, link: BillingLink): PlanBlock | null {
  const { action } = head;
  if (link.purpose !== 'billing' || !action || !leadsToBilling(action.cta, link)) return null;
  return {
    ...head,
    description: say(text.yourBillingOnMivren),
    action: { ...action, cta: { ...action.cta, action: { kind: 'open-url', url: link.url } } },
    aliasAnchors: ['billing'],
  };
}
