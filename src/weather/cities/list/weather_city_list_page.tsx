import AddRounded from '@mui/icons-material/AddRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import LocationCityRounded from '@mui/icons-material/LocationCityRounded';
import { useContext } from 'react';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { usePageFrame } from '../../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../../ui_common/pages/page_header.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useDragToSort } from '../../../ui_common/sorting/use_drag_to_sort.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { WeatherCityListState } from './weather_city_list.ts';
import styles from './weather_city_list_page.module.css';
import { WeatherCityTile } from './weather_city_tile.tsx';

/** The page 城市管理: the places whose weather the user wants, and which of them the app shows. */
export function WeatherCityListPage() {
  const services = useContext(ServicesContext);
  const { close } = usePageFrame();
  const list = useViewState(WeatherCityListState, { services, close });
  const handle = useDragToSort((from, to) => list.move(from, to));
  const { sources, editing, mayEdit } = list;
  const hasCities = sources.some(({ city }) => city);

  return (
    <div className={styles.page}>
      <PageHeader title="城市管理">
        {hasCities && (
          <CvAppBarActionButton
            icon={<AddRounded />}
            tooltip="添加城市"
            size={44}
            onClick={() => list.add()}
          />
        )}
        <CvAppBarActionButton
          icon={editing ? <CheckRounded /> : <EditOutlined />}
          tooltip={editing ? '完成' : '编辑'}
          size={44}
          {...((editing || mayEdit) && { onClick: () => list.toggleEditing() })}
        />
      </PageHeader>
      <div className={styles.content}>
        <ul className={styles.places} aria-label="天气城市">
          {sources.map(source => (
            <WeatherCityTile key={source.id} list={list} source={source} handle={handle} />
          ))}
        </ul>
        {!hasCities && (
          <EmptyState
            icon={LocationCityRounded}
            text="暂无城市"
            action={{ label: '添加城市', run: () => list.add() }}
          />
        )}
      </div>
    </div>
  );
}
