import type { ReactNode } from 'react';
import './openArea.css';

/**
 * Opens the whole row or card that it stands in, although that holds other buttons. The element around needs
 * `data-open-area`.
 */
export const OpenArea = ({
  onOpen,
  label,
  isDisabled,
  children,
}: {
  onOpen?: ((button: HTMLElement) => void) | undefined;
  label?: string | undefined;
  isDisabled?: boolean | undefined;
  children: ReactNode;
}) =>
  onOpen ? (
    <button
      type="button"
      className="tamb-open-area"
      aria-label={label}
      disabled={isDisabled}
      onClick={({ currentTarget }) => onOpen(currentTarget)}
    >
      {children}
    </button>
  ) : (
    children
  );
