import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import LocationOnOutlined from '@mui/icons-material/LocationOnOutlined';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import ButtonBase from '@mui/material/ButtonBase';
import CircularProgress from '@mui/material/CircularProgress';
import { useContext } from 'react';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { LazyRows } from '../../../ui_common/lists/lazy_rows.tsx';
import { useCompactScreen } from '../../../ui_common/look/use_screen.tsx';
import { usePageFrame } from '../../../ui_common/pages/page_frame.tsx';
import { SearchField } from '../../../ui_common/pickers/search_field.tsx';
import { HighlightedText } from '../../../ui_common/rows/highlighted_text.tsx';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { regionsOf } from '../city_regions.ts';
import { WeatherCitySearchState } from './weather_city_search.ts';
import styles from './weather_city_search_page.module.css';

interface SearchProps {
  readonly search: WeatherCitySearchState;
}

/** The page 选择城市: a city by name, region or pinyin, one of the large ones, or the place where the device is. */
export function WeatherCitySearchPage() {
  const services = useContext(ServicesContext);
  const { close } = usePageFrame();
  const search = useViewState(WeatherCitySearchState, { services, close });
  // On a phone the keyboard would cover half of the cities.
  const isCompact = useCompactScreen();
  return (
    <div className={styles.page}>
      <div className={styles.field}>
        <SearchField
          hint="请输入城市名称或拼音"
          value={search.text}
          onChange={text => search.find(text)}
          autoFocus={!isCompact}
        />
      </div>
      {/* Another search begins at its first result. */}
      <div key={search.query} className={styles.content}>
        <Content search={search} />
      </div>
    </div>
  );
}

function Content({ search }: SearchProps) {
  const { loading, hasCities, query, results } = search;
  if (loading)
    return <CircularProgress size={28} aria-label="正在加载城市" className={styles.waiting ?? ''} />;
  if (!hasCities) {
    return (
      <div role="alert" className={styles.notice}>
        <EmptyState
          icon={CloudOffOutlined}
          text="城市列表加载失败"
          action={{ label: '重试', run: () => search.load() }}
        />
      </div>
    );
  }
  if (query === '') return <Suggestions search={search} />;
  if (results.length > 0) return <Results search={search} />;
  return (
    <div role="status" className={styles.notice}>
      <EmptyState
        icon={SearchOffRounded}
        text={`没有找到“${query}”`}
        hint="试试搜索城市名、所属省份或拼音。"
      />
    </div>
  );
}

function Results({ search }: SearchProps) {
  const { results, query } = search;
  return (
    <div className={styles.results}>
      <LazyRows
        rows={results}
        draw={city => (
          <li key={city.id}>
            <RowButton onClick={() => search.choose(city)}>
              <b>
                <HighlightedText text={city.cityZh} query={query} />
              </b>
              <small>
                <HighlightedText text={regionsOf(city).join(', ') || city.cityEn} query={query} />
              </small>
            </RowButton>
          </li>
        )}
        rowHeight={65}
        drawnAtOnce={16}
        label="搜索结果"
      />
    </div>
  );
}

/** What the page offers before anything is typed. */
function Suggestions({ search }: SearchProps) {
  const { locating, locationText, hotCities } = search;
  return (
    <>
      <ButtonBase className={styles.location ?? ''} onClick={() => search.chooseCurrent()}>
        <LocationOnOutlined className={styles.pin} />
        <span role="status">{locationText}</span>
        {locating ? <CircularProgress size={18} aria-hidden /> : <ChevronRightRounded />}
      </ButtonBase>
      <h2>国内热门城市</h2>
      <ul className={styles.hotCities} aria-label="国内热门城市">
        {hotCities.map(city => (
          <li key={city.id}>
            <ButtonBase onClick={() => search.choose(city)}>
              <span>{city.cityZh}</span>
            </ButtonBase>
          </li>
        ))}
      </ul>
    </>
  );
}
