/*
 * Shows the list for managing festivals, with tabs by type, a search and ways to add one. What is
 * listed comes from HolidayListState, which filters and sorts the festivals; this component only
 * picks the header and the layout. The header depends on the search being null or not: an empty
 * text already means that the search is open. Adding opens the editor, and the list hears of the
 * result through the manager's revision, not through the promise.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import EventBusyOutlined from '@mui/icons-material/EventBusyOutlined';
import SearchRounded from '@mui/icons-material/SearchRounded';
import Button from '@mui/material/Button';
import Fab from '@mui/material/Fab';
import { useContext } from 'react';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { usePhoneLayout } from '../../../ui_common/look/use_phone_layout.tsx';
import { PageHeader } from '../../../ui_common/pages/page_header.tsx';
import { SearchField } from '../../../ui_common/pickers/search_field.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SlidingSegmentedTabs } from '../../../ui_common/segments/sliding_segmented_tabs.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { useAccentStyle } from '../../cards/accent_style.tsx';
import { showHolidayEditor } from '../editor/show_holiday_editor.tsx';
import { festivalColor } from '../festival_color.ts';
import { HolidayListState, holidayTabs } from './holiday_list.ts';
import styles from './holiday_list_page.module.css';
import { HolidayListRow } from './holiday_list_row.tsx';

/** 节日管理 */
export function HolidayListPage() {
  const services = useContext(ServicesContext);
  const isPhone = usePhoneLayout();
  const list = useViewState(HolidayListState, { services });
  // The rows are computed anew each time the getter is read. Reading them once per render spares
  // that work and lets the list, the empty state and the add button go by the same rows.
  const { rows, search } = list;
  // Shared by three places. Wide layouts have a button in the header, phones a floating one, and
  // an empty list its own action. The floating button is left out during a search and when the
  // list is empty, where the empty state already offers the same.
  const add = () => showHolidayEditor(services);
  return (
    <div className={styles.page} style={useAccentStyle(festivalColor)}>
      {search === null ? (
        <PageHeader
          title={<SlidingSegmentedTabs label="节日类型" controller={list.tabs} tabs={holidayTabs} />}
        >
          <CvAppBarActionButton
            icon={<SearchRounded />}
            tooltip="搜索"
            size={44}
            onClick={() => list.setSearch('')}
          />
          {!isPhone && (
            <CvAppBarActionButton icon={<AddRounded />} tooltip="添加节日" size={44} onClick={add} />
          )}
        </PageHeader>
      ) : (
        <PageHeader
          title={
            <SearchField
              hint="搜索节日名称"
              value={search}
              onChange={text => list.setSearch(text)}
              autoFocus
            />
          }
        >
          <Button onClick={() => list.setSearch(null)}>取消</Button>
        </PageHeader>
      )}
      {rows.length > 0 ? (
        <ul className={styles.rows} aria-label="节日">
          {rows.map(row => (
            <HolidayListRow key={row.holiday.id} list={list} row={row} />
          ))}
        </ul>
      ) : (
        <EmptyState icon={EventBusyOutlined} text="暂无节日" action={{ label: '添加节日', run: add }} />
      )}
      {isPhone && search === null && rows.length > 0 && (
        <Fab variant="extended" color="primary" className={styles.create} onClick={add}>
          <AddRounded />
          添加节日
        </Fab>
      )}
    </div>
  );
}
