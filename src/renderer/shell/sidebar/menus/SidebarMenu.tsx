import { type ReactNode, useEffect, useState } from 'react';
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { agentDisplayName } from '../../../../foundation/model/bots/agentDisplayName.ts';
import { KitContextMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { sectionNameOf } from '../sections/Sections.tsx';
import type { SidebarContents } from '../list/sidebarContents.ts';
import { text as sidebarText } from '../messages.ts';
import { text as sectionText } from '../sections/messages.ts';
import { useSidebarInteraction, useSidebar } from '../sidebarContext.ts';
import type { MenuRequest } from '../sidebarState.ts';
import { text } from './messages.ts';
import { NewBotMenu } from './NewBotMenu.tsx';
import { type DeveloperActions, MoveTargetsItems, RowMenuItems } from './RowMenuItems.tsx';
import { SectionMenuItems } from './SectionMenuItems.tsx';

interface SidebarMenuProps {
  contents: SidebarContents;
  developer: DeveloperActions | undefined;
}

/** The one menu of the sidebar, with the items for whatever asked for it. */
export function SidebarMenu(props: SidebarMenuProps) {
  const request = useSidebarInteraction(({ menu }) => menu);
  // The menu keeps its items while it fades out.
  const [shown, setShown] = useState(request);
  if (request && request !== shown) setShown(request);
  return (
    shown && (
      <RequestedMenu {...props} request={shown} isOpen={request !== null} onClosed={() => setShown(null)} />
    )
  );
}

function RequestedMenu({
  request,
  isOpen,
  onClosed,
  contents,
  developer,
}: SidebarMenuProps & { request: MenuRequest; isOpen: boolean; onClosed(): void }) {
  const texts = useTexts();
  const { state, bots, sections, rows: pacedRows } = useSidebar();
  const { rows, agentsById } = useStore(pacedRows);
  const isRenaming = useSidebarInteraction(({ renaming }) => renaming !== null);

  function menuOf(): { label: string; items: ReactNode } | undefined {
    switch (request.kind) {
      case 'agent': {
        const agent = agentsById.get(request.id);
        return (
          agent && {
            label: texts.say(text.actionsFor, { name: agentDisplayName(agent, rows, texts).name }),
            items: (
              <RowMenuItems
                agent={agent}
                targets={bots.targetsOf(agent.id)}
                shownPins={contents.pinnedIds}
                developer={developer}
              />
            ),
          }
        );
      }
      case 'section': {
        const section = contents.sections.find(({ id }) => id === request.id);
        return (
          section && {
            label: texts.say(text.actionsFor, { name: sectionNameOf(section, texts) }),
            items: <SectionMenuItems section={section} all={contents.sections} />,
          }
        );
      }
      case 'new':
        return {
          label: texts.say(sidebarText.newBot),
          items: <NewBotMenu actions={{ onNew: bots.create, onNewSection: () => sections.create([]) }} />,
        };
      case 'move-selected':
        return {
          label: texts.say(sectionText.moveTo),
          items: <MoveTargetsItems targets={bots.targetsOf(null)} isCurrentShown={false} />,
        };
      default:
        return unreachable(request);
    }
  }

  const menu = menuOf();
  // A Bot or section can be deleted elsewhere, and would leave an empty menu that takes the next press.
  const isLost = isOpen && !menu;
  useEffect(() => {
    if (isLost) state.change({ menu: null });
  }, [isLost, state]);

  return (
    <KitContextMenu.Root
      open={isOpen ? request.at : null}
      returnFocusOnSelect={!isRenaming}
      onOpenChange={(next) => next || state.change({ menu: null })}
      onOpenChangeComplete={(next) => next || onClosed()}
    >
      <KitContextMenu.Content aria-label={menu?.label}>{menu?.items}</KitContextMenu.Content>
    </KitContextMenu.Root>
  );
}
