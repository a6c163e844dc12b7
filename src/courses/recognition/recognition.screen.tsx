/*
 * Shows the course import page at each stage of reading a picture, without a real picture or
 * assistant. The views differ in two props of `Page`: what reading the table gives, and whether
 * the tidying request after it stays open. `Page` puts its own picture reader and skills over the
 * app's services and hands them down by context, so `CourseImportView` runs its ordinary steps and
 * halts where a promise never settles.
 */
import { type ReactNode, useContext, useState } from 'react';
import { pictureReaderKey } from '../../ai_client/ocr/ocr_service.ts';
import type { OcrTable } from '../../ai_client/ocr/ocr_table.ts';
import { skillsKey } from '../../ai_client/skills.ts';
import { Services } from '../../app_state/services.ts';
import { noAssistantAbilities } from '../../platform/assistant.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { CourseImportView } from './course_import_page.tsx';
import { sampleTable } from './sample_table.ts';

const never = () => new Promise<never>(() => {});
const longName = '中国近现代史纲要与马克思主义中国化专题研讨（含社会实践，必修）';
/**
 * The header is taken apart from the rows so that `wrongTable` can spoil the first lesson row and
 * leave the weekdays as they are.
 */
const [header = [], ...rows] = sampleTable;

/** A table in which one period ends after the next one has begun, and a lesson shares its hour with another. */
const wrongTable = [
  header,
  ...rows.map((row, at) => (at === 0 ? ['第1-2节 08:00-10:30', longName, ...row.slice(2)] : row)),
];

export const screen: RegisteredScreen = {
  title: '识别课表',
  views: {
    识别中: () => <Page read={never} />,
    失败: () => <Page read={async () => null} />,
    整理中: () => <Page read={async () => sampleTable} />,
    // With `tidies` off, the request is answered at once with an empty list of courses, so the
    // page goes on to the preview instead of waiting.
    预览: () => <Page read={async () => sampleTable} tidies={false} />,
    节次有误: () => <Page read={async () => wrongTable} tidies={false} />,
  },
};

interface PageProps {
  readonly read: () => Promise<OcrTable | null>;
  readonly tidies?: boolean;
}

function Page({ read, tidies = true }: PageProps): ReactNode {
  const app = useContext(ServicesContext);
  // Built once by the initializer: a new container on each render would change the context value
  // under the running import.
  const [services] = useState(() =>
    new Services(app)
      .provide(pictureReaderKey, { recognizeTable: read, recognizeText: never })
      .provide(skillsKey, {
        request: tidies ? never : async () => '{"courses": []}',
        async *stream() {},
        readAbilities: async () => noAssistantAbilities,
        findAbilities: async () => noAssistantAbilities,
      }),
  );
  const [input] = useState(() => ({
    picture: { name: 'photo.jpg', type: 'image/jpeg', bytes: new Uint8Array() },
    ...{ currentTerm: null, onClosed() {} },
  }));
  return (
    <main style={{ height: '100dvh', maxWidth: 760, margin: 'auto', background: 'var(--cv-background)' }}>
      <ServicesContext value={services}>
        <CourseImportView input={input} />
      </ServicesContext>
    </main>
  );
}
