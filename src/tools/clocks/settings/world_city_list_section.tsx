/*
 * Lists the cities of a world clock and lets the user edit, move and remove them. The section
 * holds no list of its own: moving and removing ask the settings for new card options and pass
 * them to onChange, while adding and editing are left to the owner. Cities are known by their
 * position throughout, from the row through the menu to the callbacks. The offset beside a name is
 * worked out from the device clock as the row is drawn.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import ArrowDownwardRounded from '@mui/icons-material/ArrowDownwardRounded';
import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import RemoveCircleOutlineRounded from '@mui/icons-material/RemoveCircleOutlineRounded';
import Button from '@mui/material/Button';
import { deviceKey } from '../../../app_state/device_services.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { Hint } from '../../../ui_common/hints/hint.tsx';
import type { MenuSection } from '../../../ui_common/menus/menu_section.ts';
import { formatUtcOffset, zoneEntryAt } from '../../../ui_common/pickers/time_zones/zone_labels.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import type { CardOptions } from '../clock_options.ts';
import { mostCities, type WorldCity, type WorldClockSettings } from '../world_clock_settings.ts';
import styles from './world_city_list_section.module.css';

interface WorldCityListSectionProps {
  readonly settings: WorldClockSettings;
  readonly onChange: (options: CardOptions) => void;
  readonly onEdit: (index: number) => void;
  readonly onAdd: () => void;
}

/** The list of a world clock's cities, which can be changed, moved and removed here. */
export function WorldCityListSection({ settings, onChange, onEdit, onAdd }: WorldCityListSectionProps) {
  const presenter = useService(presenterKey);
  const { cities } = settings;

  // Waits for the choice and then runs the one action that matches. A result that is none of the
  // four changes nothing. The index and the settings are those of the render in which the menu was
  // opened.
  async function openMenu(index: number, button: HTMLElement) {
    const action = await presenter.showAnchoredMenu(worldClockCityMenu(index, cities.length), button);
    if (action === 'edit') onEdit(index);
    // The menu enables this entry only above index 0, so the target can't be negative. Moving down
    // is limited in the same way at the end of the list.
    if (action === 'up') onChange(settings.moveCity(index, index - 1));
    if (action === 'down') onChange(settings.moveCity(index, index + 1));
    if (action === 'remove') onChange(settings.removeCity(index));
  }

  // The add button is disabled once mostCities is reached. Rows use their position as key, which
  // is also what onEdit and the menu take, so after a move a row stays in place and shows another
  // city.
  return (
    <section>
      <header className={styles.header}>
        <h3>城市</h3>
        <span>{`${cities.length} / ${mostCities}`}</span>
        <Button startIcon={<AddRounded />} disabled={cities.length >= mostCities} onClick={onAdd}>
          添加城市
        </Button>
      </header>
      {cities.length === 0 ? (
        <EmptyState look="line" text="添加一个城市，开始查看世界时间" />
      ) : (
        <ul className={styles.cities}>
          {[...cities.entries()].map(([index, city]) => (
            <li key={index}>
              <Hint title={`编辑${city.displayName}`} describeChild>
                <RowButton className={styles.names} onClick={() => onEdit(index)}>
                  {city.displayName}
                  <small>{city.zone}</small>
                </RowButton>
              </Hint>
              <Offset city={city} />
              <CvAppBarActionButton
                icon={<MoreHorizRounded />}
                iconSize={18}
                tooltip={`${city.displayName}的更多操作`}
                className={styles.more ?? ''}
                onClick={event => openMenu(index, event.currentTarget)}
              />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * Shows how far a zone is from UTC right now, with a mark while daylight saving time holds.
 * Without an entry for the zone nothing is drawn, and the rest of the row stays usable.
 */
function Offset({ city }: { readonly city: WorldCity }) {
  const { clock } = useService(deviceKey);
  const entry = zoneEntryAt(city.zone, clock.now.toUtc());
  return (
    entry && (
      <span className={styles.offset}>
        {formatUtcOffset(entry.offset)}
        {entry.daylight && <b>夏令时</b>}
      </span>
    )
  );
}

/**
 * The values link the menu to openMenu: a new action needs both an entry in the menu and a branch
 * there.
 */
type CityAction = 'edit' | 'up' | 'down' | 'remove';

/**
 * Moves that would leave the list are disabled, not hidden, so the menu keeps its shape. With
 * three cities, index 0 can only go down and index 2 only up; a single city can do neither.
 */
function worldClockCityMenu(index: number, count: number): readonly MenuSection<CityAction>[] {
  return [
    { entries: [{ value: 'edit', label: '编辑城市', icon: EditOutlined }] },
    {
      entries: [
        { value: 'up', label: '上移', icon: ArrowUpwardRounded, enabled: index > 0 },
        { value: 'down', label: '下移', icon: ArrowDownwardRounded, enabled: index < count - 1 },
      ],
    },
    {
      entries: [{ value: 'remove', label: '移除城市', icon: RemoveCircleOutlineRounded, destructive: true }],
    },
  ];
}
