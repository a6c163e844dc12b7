/*
 * Draws the settings screen from one SettingsPageState, which carries the chosen section key, the
 * inner page and the way back. SettingsPage measures itself, tells that state whether two panes
 * fit, and lets it decide if the list, the section or both show. The lists and the account button
 * call choose on it; the key then picks a section, and SectionPane draws it or the inner page
 * opened through InnerPageContext. Each side sits in its own PageFrameContext, so list and section
 * carry different exits.
 */
import { useEffect } from 'react';
import type { SettingsSectionKey } from '../../app_state/main_pages.ts';
import { AccountHeader } from '../../ui_common/account/account_header.tsx';
import { useAccount } from '../../ui_common/account/use_account.tsx';
import { drawn } from '../../ui_common/dialogs/drawn.tsx';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { areOwnWindowsOffered } from '../../ui_common/own_window/open_own_window.tsx';
import { PageBoundary } from '../../ui_common/pages/page_boundary.tsx';
import { PageFrameContext, usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { PullToRefresh } from '../../ui_common/scroll/pull_to_refresh.tsx';
import { PanelList } from '../../ui_common/side_panel/panel_list.tsx';
import { PanelRow } from '../../ui_common/side_panel/panel_row.tsx';
import { SidePanel } from '../../ui_common/side_panel/side_panel.tsx';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { useBox } from '../../ui_common/split/use_box.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { InnerPageContext } from './inner_page.tsx';
import styles from './settings_page.module.css';
import { type InnerPage, SettingsPageState } from './settings_page.ts';
import {
  accountSection,
  type SettingsSection,
  settingsGroups,
  settingsSections,
} from './settings_sections.tsx';

/**
 * All settings: a list of sections beside the chosen one. Where there is no room for both, the section covers the list.
 */
export function SettingsPage({ input }: { readonly input?: SettingsSectionKey | undefined }) {
  const frame = usePageFrame();
  const [{ width }, measure] = useBox();
  // The width is that of the root element below, which takes measure as its ref, so the layout
  // follows the room the page gets: 600 gives two panes, 599 one.
  const hasTwoPanes = width >= 600;
  const page = useViewState(SettingsPageState, { firstKey: input, hasTwoPanes, leave: frame.leave });
  const { showsList, showsSection, stepsBack, inner, goBack } = page;
  // The account section stands outside the groups, so it is added for the lookup. A key without a
  // match gives undefined, and then no section is drawn.
  const section = [accountSection, ...settingsSections].find(({ key }) => key === page.key);
  const account = useAccount();
  // Another device may have changed what belongs to the account.
  useEffect(() => void account?.refresh(), [account]);
  // One call for each step that can be taken back: with stepsBack at 2 both are on, at 1 just the
  // first, at 0 neither. Both calls run on every render, since hooks may not be conditional.
  useEndOnBack(stepsBack > 0, goBack);
  useEndOnBack(stepsBack > 1, goBack);

  // In two panes 返回 stands before the title of the list, and 关闭 after that of the section.
  const { back, close } = frame.exits;
  const listExits = hasTwoPanes ? { back } : { back, close };
  // Beside the list a section has only a close exit, and an inner page adds back. Where the list
  // is hidden, back is the sole exit, because it is the way to the list.
  const sectionExits = {
    back: inner || !showsList ? goBack : undefined,
    close: showsList ? close : undefined,
  };
  return (
    <div ref={measure} className={styles.page}>
      <KeptPanel visible={showsList}>
        <PageFrameContext value={{ ...frame, exits: listExits }}>
          {hasTwoPanes ? <SideList page={page} /> : <FullList page={page} />}
        </PageFrameContext>
      </KeptPanel>
      {showsSection && section && (
        <PageFrameContext value={{ ...frame, close: page.endSection, exits: sectionExits }}>
          <InnerPageContext value={page.openInner}>
            <SectionPane key={section.key} section={section} inner={inner} />
          </InnerPageContext>
        </PageFrameContext>
      )}
    </div>
  );
}

/**
 * A section stays unless it needs something that is absent. With no account service cloudSync
 * drops out, and without own windows widgets does. Groups keep their place and order even if a
 * filter empties one, which is why FullList reads its key with group[0]?.key.
 */
function useOfferedGroups(): readonly (readonly SettingsSection[])[] {
  const hasAccounts = useAccount() !== null;
  const hasOwnWindows = areOwnWindowsOffered();
  return settingsGroups.map(group =>
    group.filter(
      ({ needsAccounts, needsOwnWindows }) =>
        (hasAccounts || !needsAccounts) && (hasOwnWindows || !needsOwnWindows),
    ),
  );
}

interface SectionListProps {
  readonly page: SettingsPageState;
}

/**
 * Flattens the groups into one list and marks the row whose key is page.key. While the account
 * section is open no row is marked, as that section is in none of the groups.
 */
function SideList({ page }: SectionListProps) {
  return (
    <div className={styles.side}>
      <PageHeader title="设置" />
      <div className={styles.sections}>
        <div className={styles.account}>
          <AccountButton page={page} isSmall />
        </div>
        <SidePanel label="设置">
          <PanelList>
            {useOfferedGroups()
              .flat()
              .map(({ key, title, icon }) => (
                <PanelRow
                  key={key}
                  item={{
                    key,
                    label: title,
                    icon,
                    count: 0,
                    selected: key === page.key,
                    onChoose: () => page.choose(key),
                  }}
                />
              ))}
          </PanelList>
        </SidePanel>
      </div>
    </div>
  );
}

/**
 * Keeps the groups apart, unlike SideList, and marks no row. Pulling refreshes the account only
 * when someone is signed in; otherwise onRefresh is undefined.
 */
function FullList({ page }: SectionListProps) {
  const account = useAccount();
  return (
    <div className={styles.pane}>
      <PageHeader title="设置" />
      <PullToRefresh
        className={styles.rows}
        onRefresh={account?.isSignedIn ? () => account.refresh() : undefined}
      >
        {account && (
          <SettingsGroup>
            <AccountButton page={page} />
          </SettingsGroup>
        )}
        {useOfferedGroups().map(group => (
          <SettingsGroup key={group[0]?.key}>
            {group.map(({ key, title, icon: Icon }) => (
              <SettingsRow key={key} title={title} icon={<Icon />} onClick={() => page.choose(key)} />
            ))}
          </SettingsGroup>
        ))}
      </PullToRefresh>
    </div>
  );
}

interface AccountButtonProps extends SectionListProps {
  readonly isSmall?: boolean;
}

function AccountButton({ page, isSmall = false }: AccountButtonProps) {
  const account = useAccount();
  // With a holder the click opens the account section; without one it starts signing in. Where
  // account is null the optional call makes the click do nothing.
  const open = () => (account?.holder ? page.choose('account') : void account?.signIn());
  return <AccountHeader isSmall={isSmall} onClick={open} />;
}

interface SectionPaneProps {
  readonly section: SettingsSection;
  readonly inner: InnerPage | null;
}

/**
 * The section stays in the tree under an inner page and is merely told to be invisible, so going
 * back need not build it anew. A section with hasOwnHeader gets neither the title, the Actions nor
 * the padded rows around its Page. Choosing another section does start afresh, because
 * SettingsPage keys this pane by section.key.
 */
function SectionPane({ section, inner }: SectionPaneProps) {
  const { title, Page, Actions, hasOwnHeader } = section;
  return (
    <section className={styles.pane} aria-label={inner?.title ?? title}>
      <PageBoundary>
        <KeptPanel visible={!inner}>
          {hasOwnHeader ? (
            <Page />
          ) : (
            <>
              <PageHeader title={title}>{Actions && <Actions />}</PageHeader>
              <div className={styles.rows}>
                <Page />
              </div>
            </>
          )}
        </KeptPanel>
        {inner && (
          <>
            <PageHeader title={inner.title} />
            <div className={styles.inner}>{drawn(inner.content)}</div>
          </>
        )}
      </PageBoundary>
    </section>
  );
}
