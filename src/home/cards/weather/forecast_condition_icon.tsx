import CloudOutlined from '@mui/icons-material/CloudOutlined';
import { pictureOfCondition } from '../../../weather/condition_pictures.ts';
import type { Condition } from '../../../weather/service/city_weather.ts';

interface ForecastConditionIconProps {
  readonly condition: Condition;
  /** The class that gives the icon its size. */
  readonly className: string | undefined;
}

/** The picture of the weather, beside words that say the same. */
export function ForecastConditionIcon({ condition, className = '' }: ForecastConditionIconProps) {
  const picture = pictureOfCondition(condition);
  return picture ? (
    <img src={picture} alt="" className={className} />
  ) : (
    <CloudOutlined color="disabled" className={className} />
  );
}
