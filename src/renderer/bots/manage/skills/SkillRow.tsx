import type { ReactNode } from 'react';
import type { Skill } from '../../../../contracts/coordinator/skill.ts';
import { skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';

interface SkillRowProps {
  skill: Pick<Skill, 'name' | 'description'>;
  onOpen(): void;
  accessory?: ReactNode;
}

export function SkillRow({ skill: { name, description }, onOpen, accessory }: SkillRowProps) {
  const { locale } = useTexts();
  return (
    <InfoPaneRow
      lead={<Icon name="book" />}
      title={skillTitleOf(name, locale)}
      meta={description}
      accessory={accessory}
      end="chevron"
      paneKey={`skill:${name}`}
      onOpen={onOpen}
    />
  );
}
