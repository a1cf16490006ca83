import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { Button, type ButtonProps } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useDestinationHintHandlers } from '../../links/destinationHint.tsx';

/** Opens an address outside the app, and tells beforehand where it leads. */
export function CardLinkButton({ url, children, ...button }: { url: string } & Omit<ButtonProps, 'onClick'>) {
  const open = useLinkOpener();
  return (
    <Button
      {...(!button.leadingIcon && { trailingIcon: 'arrow-right-up' })}
      {...button}
      {...useDestinationHintHandlers(url)}
      role="link"
      onClick={() => open(url)}
    >
      <KitText weight="medium" truncate>
        {children}
      </KitText>
    </Button>
  );
}
