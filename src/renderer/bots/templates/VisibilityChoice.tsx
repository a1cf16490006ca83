import {
  TEMPLATE_VISIBILITIES,
  type TemplateVisibility,
} from '../../../foundation/model/bots/botTemplate.ts';
import { useTemplateExportPolicy } from '../../client/templates/useBotTemplate.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SegmentedControl } from '../../platform/ui-kit/choices/SegmentedControl.tsx';
import { text } from './messages.ts';
import './templates.css';

interface VisibilityChoiceProps {
  value: TemplateVisibility;
  onChange(value: TemplateVisibility): void;
}

/** What the team's policy forbids, or what needs a team that the user lacks, can't be chosen. */
export function VisibilityChoice({ value, onChange }: VisibilityChoiceProps) {
  const say = useTranslate();
  const policy = useTemplateExportPolicy();
  const isOffered = { public: policy?.reach === 'anyone', team: policy?.hasTeam === true };
  return (
    <div className="tamb-template-visibility">
      <KitText level="body2" aria-hidden>
        {say(text.visibility)}
      </KitText>
      <SegmentedControl aria-label={say(text.visibility)} value={value} onValueChange={onChange}>
        {TEMPLATE_VISIBILITIES.map((one) => (
          <SegmentedControl.Item key={one} value={one} disabled={one !== value && !isOffered[one]}>
            {say(text[one])}
          </SegmentedControl.Item>
        ))}
      </SegmentedControl>
    </div>
  );
}
