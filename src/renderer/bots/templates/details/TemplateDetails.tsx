import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { BotTemplate } from '../../../../foundation/model/bots/botTemplate.ts';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import {
  KitDialogBody,
  KitDialogClose,
  KitDialogTitle,
} from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import './details.css';
import { text } from './messages.ts';
import { ContextPage, IntegrationsPage, ItemPage, itemOf, RoutinesPage, SectionRows } from './pages.tsx';
import { type DetailsPane, focusTargetOnReturn, paneKeyOf } from './panes.ts';
import { TemplateHeader } from './TemplateHeader.tsx';

interface TemplateDetailsProps {
  template: BotTemplate;
  mark: ReactNode;
  /** Stands below the first page's rows. */
  note?: ReactNode;
  /** The settings page, for whoever may change the template. */
  settings?: ReactNode;
}

/** The pages of a dialog that shows one template. */
export function TemplateDetails({ template, mark, note, settings }: TemplateDetailsProps) {
  const say = useTranslate();
  const [trail, setTrail] = useState<{ panes: DetailsPane[]; left: string | null } | null>(null);
  const panes = trail?.panes ?? [];
  const pane = panes.at(-1);
  // Further pages keep the size of the first, so that Back and Close stay where they are.
  const [height, setHeight] = useState<number>();
  const root = useRef<HTMLDivElement>(null);
  const back = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    const incoming = root.current;
    if (!trail || !incoming) return;
    const title = incoming.querySelector<HTMLElement>('[data-details-title]');
    focusTargetOnReturn(trail.left, { incoming, back: back.current, title, fallback: incoming }).focus();
  }, [trail]);

  const onOpen = (next: DetailsPane) => {
    if (!pane) setHeight(root.current?.offsetHeight);
    setTrail({ panes: [...panes, next], left: null });
  };
  const page = { template, onOpen };
  const item = pane && itemOf(template, pane);
  const titleOf = ({ kind }: DetailsPane) =>
    item?.name ?? say(kind === 'skill' ? text.skills : kind === 'routine' ? text.routines : text[kind]);
  return (
    <div ref={root} className="tamb-template-details" style={pane && { height }} tabIndex={-1}>
      <div className="tamb-template-details__bar">
        {pane && (
          <>
            <IconButton
              ref={back}
              data-step
              icon="arrow-left"
              variant="ghost"
              rounded
              size="md"
              aria-label={say(text.back)}
              onClick={() => setTrail({ panes: panes.slice(0, -1), left: paneKeyOf(pane) })}
            />
            <span data-details-title="" tabIndex={-1}>
              <KitDialogTitle level="heading3">{visibleLineOf(titleOf(pane))}</KitDialogTitle>
            </span>
          </>
        )}
        {!pane && settings && (
          <IconButton
            data-details-pane="settings"
            icon="cog"
            variant="ghost"
            rounded
            size="md"
            aria-label={say(text.settings)}
            title={say(text.settings)}
            onClick={() => onOpen({ kind: 'settings' })}
          />
        )}
        <KitDialogClose />
      </div>
      <KitDialogBody key={pane ? paneKeyOf(pane) : ''}>
        <div className="tamb-template-details__page">
          {!pane && (
            <>
              <TemplateHeader template={template} mark={mark} />
              <SectionRows {...page} />
              {note}
            </>
          )}
          {pane?.kind === 'settings' && settings}
          {pane?.kind === 'context' && <ContextPage {...page} />}
          {pane?.kind === 'routines' && <RoutinesPage {...page} />}
          {pane?.kind === 'integrations' && <IntegrationsPage {...page} />}
          {item && <ItemPage item={item} />}
        </div>
      </KitDialogBody>
    </div>
  );
}
