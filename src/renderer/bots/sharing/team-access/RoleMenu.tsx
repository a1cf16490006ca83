import { useState } from 'react';
import type { Cell } from '../../../../foundation/resources/cell.ts';
import { shareRoleDescription, shareRoleLabel } from '../../../client/sharing/roleTexts.ts';
import {
  DEFAULT_SHARE_ROLE,
  type GrantableRole,
  type ShareRole,
} from '../../../client/sharing/vocabulary.ts';
import { useSharingDisabledReason } from '../../../client/team/useTeamBotFacts.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

/** The role that allows the least comes first, since an invite falls back on that. */
const INVITE_ROLES = ['viewer', 'collaborator', 'manager'] as const;

export function useInviteRole(remembered: Cell<GrantableRole | null>, allowed: readonly GrantableRole[]) {
  const [picked, pick] = useState<GrantableRole | null>(null);
  const last = useStore(remembered);
  const wanted = picked ?? last ?? DEFAULT_SHARE_ROLE;
  const roles = INVITE_ROLES.filter((role) => allowed.includes(role));
  const role = roles.includes(wanted) ? wanted : (roles[0] ?? DEFAULT_SHARE_ROLE);
  return { role, roles, pick, remember: () => remembered.set(role) };
}

export const StaticRole = ({ role }: { role: ShareRole }) => (
  <KitText level="body2" color="secondary" className="tamb-share-role">
    {useTranslate()(shareRoleLabel[role])}
  </KitText>
);

interface RoleMenuProps {
  label: string;
  role: GrantableRole;
  roles: readonly GrantableRole[];
  isPending?: boolean;
  onPick(role: GrantableRole): void;
}

/** Plain text where there is nothing to choose. */
export function RoleMenu({ label, role, roles, isPending = false, onPick }: RoleMenuProps) {
  const say = useTranslate();
  const heldReason = useSharingDisabledReason();
  if (roles.length < 2 || !roles.includes(role)) return <StaticRole role={role} />;
  const name = say(shareRoleLabel[role]);
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <Button
          size="sm"
          variant="ghost"
          trailingIcon="chevron-down"
          isPending={isPending}
          aria-label={say(text.roleWithValue, { label, role: name })}
        >
          {name}
        </Button>
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" aria-label={label}>
        <KitMenu.RadioGroup
          value={role}
          onValueChange={(next: GrantableRole) => next !== role && onPick(next)}
        >
          {roles.map((offered) => {
            const reason = offered === 'manager' && role !== 'manager' ? heldReason : null;
            return (
              <KitMenu.RadioItem
                key={offered}
                value={offered}
                description={reason ?? say(shareRoleDescription[offered])}
                tooltip={reason}
                disabled={reason !== null}
                closeOnSelect
              >
                {say(shareRoleLabel[offered])}
              </KitMenu.RadioItem>
            );
          })}
        </KitMenu.RadioGroup>
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
