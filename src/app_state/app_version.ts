import packageInfo from '../../package.json';
import { isJsonObject } from '../base/text/json_object.ts';
import { textForm } from '../base/text/stored_values.ts';

/** The version of the app, such as "0.1.0". */
export const appVersion = (isJsonObject(packageInfo) && textForm(packageInfo.version)) || '';
