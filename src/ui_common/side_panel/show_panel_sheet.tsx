import type { ReactNode } from 'react';
import { AccountLink } from '../account/account_link.tsx';
import type { Presenter } from '../dialogs/presenter.ts';
import { usePhoneLayout } from '../look/use_phone_layout.tsx';
import type { Anchor } from '../menus/menu_place.ts';
import { SettingsButton } from '../pages/settings_button.tsx';

interface PanelSheetOptions {
  /** The control at which the panel opens where there is no height for a sheet. */
  readonly anchor?: Anchor | null;
  readonly maxWidth?: number;
}

/** The side panel of a page that has no room for it. On phones it also leads to the account and the settings. */
export function showPanelSheet(
  presenter: Presenter,
  title: string,
  panel: (close: () => void) => ReactNode,
  { anchor, ...options }: PanelSheetOptions = {},
): void {
  const isLow = Boolean(anchor) && window.innerHeight < 480;
  void presenter.showAdaptiveFormSheet<true>(
    title,
    close => (
      <>
        <PhoneAccount onClick={() => close(true)} />
        {panel(() => close(true))}
      </>
    ),
    {
      ...options,
      anchor: anchor ?? undefined,
      isPopoverOnPhones: isLow,
      isTitleHidden: isLow,
      titleButton: close => <SettingsButton onClick={() => close(true)} />,
    },
  );
}

/** The way to the account. Beside a wide page the rail has one. */
function PhoneAccount({ onClick }: { readonly onClick: () => void }) {
  return usePhoneLayout() && <AccountLink onClick={onClick} />;
}
