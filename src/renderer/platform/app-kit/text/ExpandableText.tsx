import { useOverflowToggle } from '../../behaviours/overflowToggle.ts';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { text } from '../messages.ts';
import './ExpandableText.css';
import { KitText, type KitTextLook } from './KitText.tsx';

interface ExpandableTextProps extends Pick<KitTextLook, 'level' | 'color'> {
  dir?: 'auto';
  children: string;
}

/** A few lines of a text, and a way to the rest where there is more. */
export function ExpandableText({ level = 'body2', color = 'secondary', dir, children }: ExpandableTextProps) {
  const say = useTranslate();
  const { attach, canExpand, isExpanded, toggle } = useOverflowToggle();
  return (
    <div className="tamb-expandable-text">
      <KitText
        as="p"
        ref={attach}
        level={level}
        color={color}
        dir={dir}
        data-clamped={!isExpanded || undefined}
      >
        {children}
      </KitText>
      {canExpand && (
        <Button variant="ghost" size="xs" aria-expanded={isExpanded} onClick={toggle}>
          {say(isExpanded ? text.showLess : text.readMore)}
        </Button>
      )}
    </div>
  );
}
