import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';

/** A fact in the account menu, which can't be chosen. */
// LATER(usage): the account menu shows the usage in this.
export const AccountMenuInfoRow = ({
  label,
  value,
  subtext,
}: {
  label: string;
  value: string;
  subtext?: string;
}) => (
  <KitMenu.Item disabled description={subtext} trailing={value}>
    {label}
  </KitMenu.Item>
);
