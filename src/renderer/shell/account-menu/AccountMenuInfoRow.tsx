import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';

/** A fact in the account menu, which can't be chosen. */
export const AccountMenuInfoRow = ({
  label,
  value,
  subtext,
}: {
  label: string;
  value: string;
  subtext?: string;
}) => (
  <KitMenu.Item disabled description={subtext} trailing={<span>{value}</span>}>
    <KitText color="secondary">{label}</KitText>
  </KitMenu.Item>
);
