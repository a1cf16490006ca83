import { useId, useRef, useState } from 'react';
import type { BotShareDetails } from '../../../client/sharing/vocabulary.ts';
import { useSharingDisabledReason } from '../../../client/team/useTeamBotFacts.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { heldMarks, withHeldReason } from '../../../platform/ui-kit/state/held.tsx';
import { IconAvatar } from '../picker/shareAvatars.tsx';
import { ShareSectionLabel } from '../ShareRow.tsx';
import {
  type AccessOption,
  awaitsPublishing,
  broadAccessOf,
  currentLabelOf,
  generalAccessOptionsOf,
  hasListedMembers,
  heldOptionsOf,
} from './accessOptions.ts';
import { text } from './messages.ts';
import { RoleMenu, StaticRole } from './RoleMenu.tsx';
import { GENERAL_ACCESS_KEY, type ShareEdits } from './useShareEdits.ts';

interface GeneralAccessProps {
  details: BotShareDetails;
  edits: ShareEdits;
  isDetailsPanel: boolean;
}

export function GeneralAccess({ details, edits, isDetailsPanel }: GeneralAccessProps) {
  const say = useTranslate();
  const listId = useId();
  const opener = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [pickedInvited, setPickedInvited] = useState(false);
  if (pickedInvited && hasListedMembers(details)) setPickedInvited(false);

  const { canShare } = details;
  const heldReason = useSharingDisabledReason();
  const { options, current } = generalAccessOptionsOf(details, { isDetailsPanel, pickedInvited }, say);
  const isAlone = current.key === 'invited' && details.viewerRole === 'owner' && details.members.length === 0;
  const marker = edits.markers.get(GENERAL_ACCESS_KEY)?.kind;
  const isWaiting = marker !== 'access' && awaitsPublishing(details);
  const looksPrivate = isWaiting || (isAlone && !pickedInvited);
  const shown: AccessOption = {
    ...current,
    label: isWaiting ? say(text.onlyYou) : currentLabelOf(details, current, isDetailsPanel && canShare, say),
    ...(looksPrivate && { iconName: 'lock', description: say(text.onlyYouDetail) }),
    // That description is written for people who can share.
    ...(!canShare && current.key === 'invited' && { description: '' }),
  };
  const face = <OptionFace option={shown} />;
  const broad = isWaiting || (isDetailsPanel && marker === 'access') ? null : broadAccessOf(details, current);

  const pick = ({ key, access, label }: AccessOption) => {
    setOpen(false);
    opener.current?.focus();
    setPickedInvited(isDetailsPanel && key === 'invited');
    if (key !== current.key) edits.setGeneralAccess(access, label, 'access');
  };

  return (
    <section>
      <ShareSectionLabel>{say(text.generalAccess)}</ShareSectionLabel>
      <div className="tamb-share-access">
        {canShare ? (
          <button
            ref={opener}
            type="button"
            className="tamb-share-option"
            aria-expanded={isOpen}
            aria-controls={isOpen ? listId : undefined}
            aria-busy={marker === 'access' || undefined}
            onClick={() => setOpen(!isOpen)}
          >
            {face}
            <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size="sm" color="tertiary" />
          </button>
        ) : (
          <div className="tamb-share-option">{face}</div>
        )}
        {broad && (!canShare || broad.role === 'viewer') && <StaticRole role={broad.role} />}
        {broad && canShare && broad.role !== 'viewer' && (
          <RoleMenu
            label={say(text.roleOf, { name: broad.name })}
            role={broad.role}
            roles={broad.roles}
            isPending={isDetailsPanel ? marker === 'role' : edits.markers.size > 0}
            onPick={(role) => edits.setGeneralAccess({ kind: broad.kind, role }, broad.name, 'role')}
          />
        )}
      </div>
      {canShare && isOpen && (
        <div
          ref={keepRoomAbove}
          id={listId}
          className="tamb-share-options"
          role="group"
          aria-label={say(text.generalAccess)}
        >
          {heldOptionsOf(options, current, heldReason).map((option) => (
            <AccessOptionButton
              key={option.key}
              option={option}
              isCurrent={!isWaiting && option.key === current.key}
              isDisabled={marker !== undefined}
              onSelect={pick}
            />
          ))}
        </div>
      )}
    </section>
  );
}

/**
 * Others may take people off the list above the options at any time. Unless the room of their rows is kept, the next
 * option, which lets in more people, would move under a pointer that is about to press.
 */
function keepRoomAbove(options: HTMLElement | null) {
  const above = options?.closest('section')?.previousElementSibling;
  if (!options || !(above instanceof HTMLElement)) return;
  const keep = () => void (above.style.minHeight = `${above.offsetHeight}px`);
  const release = () => void (above.style.minHeight = '');
  options.addEventListener('pointerenter', keep);
  options.addEventListener('pointerleave', release);
  return release;
}

const OptionFace = ({ option: { iconName, iconSrc, label, description } }: { option: AccessOption }) => (
  <>
    <IconAvatar icon={iconName} src={iconSrc} />
    <span className="tamb-share-row__words">
      <KitText level="body2" truncate>
        <bdi>{label}</bdi>
      </KitText>
      <KitText level="label" color="tertiary" truncate>
        {description}
      </KitText>
    </span>
  </>
);

function AccessOptionButton(props: {
  option: AccessOption;
  isCurrent: boolean;
  isDisabled: boolean;
  onSelect(option: AccessOption): void;
}) {
  const { option, isCurrent, isDisabled, onSelect } = props;
  const heldReason = option.unavailableReason;
  return withHeldReason(
    { heldReason },
    <button
      {...heldMarks(heldReason)}
      type="button"
      className="tamb-share-option"
      aria-pressed={isCurrent}
      disabled={isDisabled}
      onClick={() => heldReason === undefined && onSelect(option)}
    >
      <OptionFace option={option} />
      {isCurrent && <Icon name="check" size="sm" />}
    </button>,
  );
}
