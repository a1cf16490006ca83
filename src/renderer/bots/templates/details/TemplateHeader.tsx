import type { ReactNode } from 'react';
import type { BotTemplate } from '../../../../foundation/model/bots/botTemplate.ts';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import { KitDialogTitle } from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { TemplateByline } from '../TemplateByline.tsx';
import { text } from './messages.ts';

export function TemplateHeader({ template, mark }: { template: BotTemplate; mark: ReactNode }) {
  const { say, locale } = useTexts();
  const { name, description, sourceAgentId, updatedAtMs = template.createdAtMs } = template;
  // Only its owner is told which Bot a template was made from.
  const creatorName = sourceAgentId === undefined ? template.creatorName : undefined;
  const date = updatedAtMs && dateText(updatedAtMs, 'date', locale);
  return (
    <header className="tamb-template-details__header">
      {mark}
      <KitDialogTitle level="heading2">
        <bdi>{visibleLineOf(name)}</bdi>
      </KitDialogTitle>
      {(creatorName || date) && (
        <KitText as="p" level="label" color="tertiary">
          {creatorName && <TemplateByline byline={{ kind: 'owner', name: creatorName }} />}
          {creatorName && date && ' · '}
          {date && say(text.updated, { date })}
        </KitText>
      )}
      {description && (
        <KitText
          as="p"
          className="tamb-template-details__description"
          level="body2"
          color="secondary"
          dir="auto"
        >
          {description}
        </KitText>
      )}
    </header>
  );
}
