import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import './travel.css';

export const TravelOrderContact = ({
  label,
  email,
  phone,
}: {
  label: string;
  email?: string;
  phone?: string;
}) => (
  <div className="tamb-travel-contact" data-travel-order-contact>
    <KitText level="label" color="tertiary">
      {label}
    </KitText>
    {email && <ContactLine icon="envelope" value={email} />}
    {phone && <ContactLine icon="phone" value={phone} />}
  </div>
);

const ContactLine = ({ icon, value }: { icon: 'envelope' | 'phone'; value: string }) => (
  <span className="tamb-travel-line">
    <Icon name={icon} size="xs" color="tertiary" aria-hidden />
    <KitText dir="ltr" truncate>
      {value}
    </KitText>
  </span>
);
