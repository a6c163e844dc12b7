import { decodeJsonObject } from '../../base/text/json_object.ts';
import { defaultAccountId, defaultCategoryId } from './built_in_calendars.ts';
import type { CalendarAccount } from './calendar_account.ts';
