import { xmlTag } from '../../base/xml/write_xml.ts';
import { spreadsheetNamespace, type WorksheetSpec } from './worksheet_xml.ts';

// These are the parts of an .xlsx file by which programs find its sheets.

const packages = 'http://schemas.openxmlformats.org/package/2006';
const office = 'http://schemas.openxmlformats.org/officeDocument/2006';
const relationships = `${office}/relationships`;
const application = 'Corvel日历';

/** The files in a workbook by their paths, without sheets and styles. */
export function workbookParts(sheets: readonly WorksheetSpec[]): Readonly<Record<string, string>> {
  return {
    '[Content_Types].xml': writeContentTypesXml(sheets.length),
    '_rels/.rels': relationshipsXml([
      [`${relationships}/officeDocument`, 'xl/workbook.xml'],
      [`${packages}/relationships/metadata/core-properties`, 'docProps/core.xml'],
      [`${relationships}/extended-properties`, 'docProps/app.xml'],
    ]),
    'docProps/app.xml': xmlTag(
      'Properties',
      { xmlns: `${office}/extended-properties`, 'xmlns:vt': `${office}/docPropsVTypes` },
      xmlTag('Application', {}, application),
    ),
    'docProps/core.xml': xmlTag(
      'cp:coreProperties',
      {
        'xmlns:cp': `${packages}/metadata/core-properties`,
        'xmlns:dc': 'http://purl.org/dc/elements/1.1/',
        'xmlns:dcterms': 'http://purl.org/dc/terms/',
        'xmlns:xsi': 'http://www.w3.org/2001/XMLSchema-instance',
      },
      xmlTag('dc:creator', {}, application),
      xmlTag('dc:title', {}, '课程表'),
    ),
    'xl/workbook.xml': writeWorkbookXml(sheets),
    'xl/_rels/workbook.xml.rels': relationshipsXml([
      ...sheets.map((_, at) => [`${relationships}/worksheet`, `worksheets/sheet${at + 1}.xml`] as const),
      [`${relationships}/styles`, 'styles.xml'],
    ]),
  };
}

function writeWorkbookXml(sheets: readonly WorksheetSpec[]): string {
  const entries = sheets.map(({ name, isHidden }, at) =>
    xmlTag('sheet', {
      name,
      state: isHidden ? 'veryHidden' : undefined,
      sheetId: at + 1,
      'r:id': `rId${at + 1}`,
    }),
  );
  return xmlTag(
    'workbook',
    { xmlns: spreadsheetNamespace, 'xmlns:r': relationships },
    xmlTag('bookViews', {}, xmlTag('workbookView', { activeTab: 0 })),
    xmlTag('sheets', {}, ...entries),
  );
}

/** Tells where other parts lie, numbered in their order. */
function relationshipsXml(targets: readonly (readonly [type: string, target: string])[]): string {
  const entries = targets.map(([type, target], at) =>
    xmlTag('Relationship', { Id: `rId${at + 1}`, Type: type, Target: target }),
  );
  return xmlTag('Relationships', { xmlns: `${packages}/relationships` }, ...entries);
}

function writeContentTypesXml(sheetCount: number): string {
  const spreadsheet = 'application/vnd.openxmlformats-officedocument.spreadsheetml';
  const sheets = Array.from({ length: sheetCount }, (_, at) => [
    `/xl/worksheets/sheet${at + 1}.xml`,
    `${spreadsheet}.worksheet+xml`,
  ]);
  const types = [
    ['/xl/workbook.xml', `${spreadsheet}.sheet.main+xml`],
    ['/xl/styles.xml', `${spreadsheet}.styles+xml`],
    ['/docProps/core.xml', 'application/vnd.openxmlformats-package.core-properties+xml'],
    ['/docProps/app.xml', 'application/vnd.openxmlformats-officedocument.extended-properties+xml'],
    ...sheets,
  ];
  const relationshipType = 'application/vnd.openxmlformats-package.relationships+xml';
  return xmlTag(
    'Types',
    { xmlns: `${packages}/content-types` },
    xmlTag('Default', { Extension: 'rels', ContentType: relationshipType }),
    xmlTag('Default', { Extension: 'xml', ContentType: 'application/xml' }),
    ...types.map(([PartName, ContentType]) => xmlTag('Override', { PartName, ContentType })),
  );
}
