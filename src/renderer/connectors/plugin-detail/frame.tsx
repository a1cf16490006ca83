import { type ReactNode, type Ref, useId } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import './frame.css';
import { text } from './messages.ts';

// What every page of the marketplace is made of.

interface DetailHeroProps {
  /** 64 px wide. */
  icon: ReactNode;
  title: string;
  /** Beside the title. */
  badge?: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
  titleRef?: Ref<HTMLHeadingElement>;
}

/** The head of a page about one thing. Its title takes the focus, so that a screen reader names the page. */
export const DetailHero = ({ icon, title, badge, description, actions, titleRef }: DetailHeroProps) => (
  <header className="tamb-plugins-detail__hero">
    {icon}
    <div>
      <h1 data-detail-hero-title ref={titleRef} tabIndex={-1}>
        <bdi>{title}</bdi>
        {badge}
      </h1>
      {description && <p dir="auto">{description}</p>}
    </div>
    {actions && <div className="tamb-plugins-detail__actions">{actions}</div>}
  </header>
);

/** The caller draws the search field. */
export const DetailSearchRow = ({ search, children }: { search?: ReactNode; children?: ReactNode }) => (
  <div className="tamb-plugins-chrome__search">
    {search && (
      <>
        {search}
        {children}
      </>
    )}
  </div>
);

export function DetailBackRow({ onBack, children }: { onBack(): void; children?: ReactNode }) {
  const say = useTranslate();
  return (
    <div className="tamb-plugins-chrome__back">
      <IconButton
        icon="chevron-left"
        variant="ghost"
        size="lg"
        rounded
        aria-label={say(text.back)}
        onClick={onBack}
      />
      {children}
    </div>
  );
}

interface HeroGroupProps {
  title?: string;
  titleId?: string;
  isPageTitle?: boolean;
  action?: ReactNode;
  children: ReactNode;
}

export function HeroGroup({ title, titleId, isPageTitle = false, action, children }: HeroGroupProps) {
  const Heading = isPageTitle ? 'h1' : 'h3';
  return (
    <section className="tamb-plugins-detail__group" aria-labelledby={title && titleId}>
      {title && (
        <header>
          <Heading id={titleId} data-detail-hero-title>
            {title}
          </Heading>
          {action}
        </header>
      )}
      {children}
    </section>
  );
}

interface ListSectionProps<Item> {
  title: string;
  items: readonly Item[];
  isPageTitle?: boolean;
  isCollapsible?: boolean;
  isFullWidth?: boolean;
  layout?: 'marketplace-frame' | 'section';
  /** How many a collapsible list shows. */
  previewLimit?: number;
  onViewAll?: () => void;
  /** A list item, with its key. */
  renderRow(item: Item): ReactNode;
}

export function ListSection<Item>({
  title,
  items,
  isPageTitle = false,
  isCollapsible = false,
  isFullWidth = false,
  layout = 'section',
  previewLimit = items.length,
  onViewAll,
  renderRow,
}: ListSectionProps<Item>) {
  const say = useTranslate();
  const titleId = useId();
  const shown = isCollapsible ? items.slice(0, previewLimit) : items;
  const action = shown.length < items.length && onViewAll && (
    <Button variant="ghost" size="sm" onClick={onViewAll}>
      {say(text.viewAll)}
    </Button>
  );
  const list = (
    <ul
      className="tamb-plugins-detail__list"
      aria-labelledby={titleId}
      data-full-width={isFullWidth || undefined}
    >
      {shown.map(renderRow)}
    </ul>
  );
  if (layout === 'marketplace-frame')
    return <HeroGroup {...{ title, titleId, isPageTitle, action }}>{list}</HeroGroup>;
  return (
    <DetailSection title={title} titleId={titleId} action={action}>
      {list}
    </DetailSection>
  );
}

interface DetailSectionProps {
  title: string;
  titleId?: string;
  action?: ReactNode;
  children: ReactNode;
}

export function DetailSection({ title, titleId, action, children }: DetailSectionProps) {
  const ownId = useId();
  const id = titleId ?? ownId;
  return (
    <section className="tamb-plugins-detail__section" aria-labelledby={id}>
      <header>
        <KitText as="h2" id={id} level="heading3">
          {title}
        </KitText>
        {action}
      </header>
      {children}
    </section>
  );
}
