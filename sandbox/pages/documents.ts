// Contracts and other documents: their text, and the PDF that is created from it.
import { createId } from '../core'

export interface StoredDocument {
  title: string
  paragraphs: string[]
  /** Name of the person or enterprise that signs. */
  signer: string
  /** The signer's role in the document; 乙方 (party B) by default. */
  party?: string
  /** Date of the signature; missing until the document is signed. */
  signedOn?: string
}

const documents = new Map<string, StoredDocument>()

export function storeDocument(document: StoredDocument, id = createId()): string {
  documents.set(id, document)
  return id
}

export const findStoredDocument = (id: string) => documents.get(id)

/** The general clauses of all contracts. */
export const createContractText = (title: string, signer: string, company = 'Varrow粮食集团有限公司'): StoredDocument => ({
  title,
  signer,
  paragraphs: [
    `甲方：${company}`,
    `乙方：${signer}`,
    `甲乙双方本着平等、自愿、诚信的原则，就“${title}”所列事项协商一致，订立本文件，共同遵守。`,
    '一、品种、数量、价格与期限，以双方在Tillmora中确认的内容为准。',
    '二、粮食的质量以库点公示的收购标准为准。水分、杂质等指标由库点当场检验，双方对结果有异议的，可以共同取样复检。',
    '三、重量以库点地磅的过磅数据为准。乙方可以在Tillmora中查看每一车的毛重、皮重和净重。',
    '四、甲方在结算单经乙方确认后三个工作日内付清货款；没有约定先还借款的，付至乙方名下的银行账户。',
    '五、任何一方不能按约履行的，应当提前三日告知对方；因此给对方造成损失的，依法承担赔偿责任。',
    '六、因自然灾害等不可抗力不能履行的，双方互不承担责任，但应当及时通知对方并提供证明。',
    '七、履行中发生争议，双方先行协商；协商不成的，向粮食交付地的人民法院起诉。',
    '八、本文件自双方签署之日起生效。乙方的电子签名，以及在Tillmora中点击的确认，与手写签名具有同等效力。',
  ],
})

/** The authorization letter that an enterprise prints, stamps and uploads. */
export const createAuthorizationLetter = (signer: string): StoredDocument => ({
  title: '企业账号授权书',
  signer,
  paragraphs: [
    '兹授权本单位以下人员，以本单位名义在Tillmora中办理售粮、仓储、结算和融资等事项：',
    '姓名：________________　　身份证号码：________________________',
    '手机号：________________',
    '被授权人在上述范围内的操作，均视为本单位的行为，由本单位承担相应责任。',
    '授权自盖章之日起生效，至本单位在Tillmora中变更联系人为止。',
    '单位名称（盖章）：________________　　法定代表人（签字）：________________',
  ],
})

/** Returns the stored document, or a sample contract in the reader's name for an unknown id. */
export const getDocument = (id: string, reader: string) => documents.get(id) ?? createContractText('粮食购销合同', reader)

const LINE_WIDTH = 36

/** Breaks a text into lines. Letters and digits are half as wide as Chinese characters. A line never starts with punctuation. */
function wrapLines(text: string): string[] {
  const lines = ['']
  let width = 0
  for (const character of text) {
    width += character.charCodeAt(0) < 256 ? 0.5 : 1
    if (width > LINE_WIDTH && !'，。、；：！？”）'.includes(character)) {
      lines.push('')
      width = 1
    }
    lines[lines.length - 1] += character
  }
  return lines
}

const toHex = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex')

/** Creates a PDF with A4 pages. It uses the Chinese font of the PDF viewer, so that the file stays small. */
export function createPdf({ title, paragraphs, signer, signedOn }: StoredDocument): Buffer {
  const signature = signedOn ? `乙方（签字）：${signer}　${signedOn}` : '乙方（签字）：'
  const lines = [...paragraphs.flatMap((text) => [...wrapLines(text), '']), signature]
  const linesPerPage = 32
  const pages = Array.from({ length: Math.ceil(lines.length / linesPerPage) }, (_, page) => {
    const heading = page ? '' : `BT /F 20 Tf ${297 - title.length * 10} 760 Td <${toHex(title)}> Tj ET `
    const text = lines.slice(page * linesPerPage, (page + 1) * linesPerPage).map((line) => `<${toHex(line)}> Tj T*`)
    return `${heading}BT /F 13 Tf 20 TL 62 715 Td ${text.join(' ')} ET`
  })

  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, page) => `${5 + page * 2} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[4 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/W[1 95 500]' +
      '/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>/FontDescriptor<</Type/FontDescriptor/FontName/STSong-Light' +
      '/Flags 6/FontBBox[-25 -254 1000 880]/ItalicAngle 0' +
      '/Ascent 880/Descent -120/CapHeight 880/StemV 93>>>>',
    ...pages.flatMap((content, page) => [
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Resources<</Font<</F 3 0 R>>>>/Contents ${6 + page * 2} 0 R>>`,
      `<</Length ${content.length}>>stream\n${content}\nendstream`,
    ]),
  ]
  let file = '%PDF-1.4\n'
  const offsets = objects.map((object, index) => {
    const offset = file.length
    file += `${index + 1} 0 obj${object}endobj\n`
    return `${String(offset).padStart(10, '0')} 00000 n \n`
  })
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${offsets.join('')}`
  return Buffer.from(`${file}${table}trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`)
}
