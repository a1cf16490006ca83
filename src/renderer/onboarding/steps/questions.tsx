import type { AttributionSource, OnboardingRole } from '../../client/account/first-run/onboardingRun.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { type Choice, ChoiceStep, type ChoiceStepProps } from '../step-frame/ChoiceStep.tsx';

const roles: readonly Choice<OnboardingRole>[] = [
  { id: 'design', label: text.roleDesign, icon: 'palette', tone: 'magenta' },
  { id: 'engineering', label: text.roleEngineering, icon: 'code', tone: 'blue' },
  { id: 'marketing', label: text.roleMarketing, icon: 'megaphone', tone: 'orange' },
  { id: 'sales', label: text.roleSales, icon: 'handshake', tone: 'green' },
  { id: 'operations', label: text.roleOperations, icon: 'cog', tone: 'cyan' },
  { id: 'founder', label: text.roleFounder, icon: 'rocket', tone: 'red' },
  { id: 'student', label: text.roleStudent, icon: 'graduation-cap', tone: 'yellow' },
  { id: 'other', label: text.roleOther, icon: 'sparkle', tone: 'purple' },
];

const sources: Readonly<Record<AttributionSource, Omit<Choice<AttributionSource>, 'id'>>> = {
  'friend-or-colleague': { label: text.heardFriend, icon: 'people', tone: 'orange' },
  'social-media': { label: text.heardSocial, icon: 'heart', tone: 'red' },
  search: { label: text.heardSearch, icon: 'search', tone: 'green' },
  'ai-assistant': { label: text.heardAssistant, icon: 'chat-bubble', tone: 'cyan' },
  'news-or-blog': { label: text.heardNews, icon: 'book-open', tone: 'yellow' },
  'video-or-podcast': { label: text.heardPodcast, icon: 'headphones', tone: 'magenta' },
  event: { label: text.heardEvent, icon: 'calendar', tone: 'blue' },
  other: { label: text.heardElsewhere, icon: 'sparkle', tone: 'purple' },
};

type QuestionProps<Id extends string> = Omit<
  ChoiceStepProps<Id>,
  'title' | 'choices' | 'layout' | 'finishesWalk'
>;

export const RoleStep = (props: QuestionProps<OnboardingRole> & { finishesWalk: boolean }) => (
  <ChoiceStep {...props} title={useTranslate()(text.roleQuestion)} choices={roles} />
);

export const AttributionStep = ({
  order,
  ...props
}: QuestionProps<AttributionSource> & { order: readonly AttributionSource[] }) => (
  <ChoiceStep
    {...props}
    title={useTranslate()(text.heardQuestion)}
    choices={order.map((id) => ({ id, ...sources[id] }))}
    layout="inline"
    finishesWalk
  />
);
