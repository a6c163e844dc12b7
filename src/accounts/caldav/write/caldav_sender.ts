import { deviceKey } from '../../../app_state/device_services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { OutgoingChange, SendResult } from '../../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { type FilePlace, FileSender } from '../../sync/file_sender.ts';
import { DavStatusError } from '../ask_server.ts';
import { CalDavHttp } from '../caldav_http.ts';
import { CalDavPlace } from './file_places.ts';
import { ServerFiles } from './server_files.ts';

const operationNames = { create: '创建', update: '更新', delete: '删除' } as const;

const refusals: Readonly<Record<number, string>> = {
  401: 'CalDAV认证失败（401）',
  403: '该日历为只读或服务器不支持写操作',
  405: '该日历为只读或服务器不支持写操作',
  409: '这个日历里已有同一个日程',
};

/** Writes what was changed here into the files of a calendar server, and leaves all else in them as it is. */
export class CalDavSender extends FileSender {
  private readonly http = new CalDavHttp(
    this.services.get(deviceKey).http,
    this.services.get(appSettingsKey),
  );

  override async send(change: OutgoingChange<CalendarEvent>): Promise<SendResult<CalendarEvent>> {
    try {
      const result = await super.send(change);
      if (result.isSent) console.info(`CalDAV ${operationNames[change.operation]}成功: ${change.id}`);
      return result;
    } catch (error) {
      if (!(error instanceof DavStatusError)) throw error;
      const { status } = error;
      return { isSent: false, code: status, text: refusals[status] ?? `CalDAV接口错误: ${status}` };
    }
  }

  protected filesOf(categoryId: string): FilePlace | null {
    const calendars = this.services.get(calendarAccountManagerKey);
    const category = calendars.findCalendarCategory(categoryId);
    const account = category && calendars.findAccount(category.accountId);
    if (!account) return null;
    const { clock } = this.services.get(deviceKey);
    return new CalDavPlace({ account, category, files: new ServerFiles(this.http, account, clock) }, clock);
  }
}
