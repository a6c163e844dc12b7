import CloudOutlined from '@mui/icons-material/CloudOutlined';
import { pictureOfCondition } from '../../../weather/condition_pictures.ts';
import type { Condition } from '../../../weather/service/city_weather.ts';

interface ForecastConditionIconProps {
  readonly condition: Condition;
  /** Says how large it is. */
  readonly className: string | undefined;
}

/** Beside words that tell the condition. */
export function ForecastConditionIcon({ condition, className = '' }: ForecastConditionIconProps) {
  const picture = pictureOfCondition(condition);
  return picture ? (
    <img src={picture} alt="" className={className} />
  ) : (
    <CloudOutlined color="disabled" className={className} />
  );
}
