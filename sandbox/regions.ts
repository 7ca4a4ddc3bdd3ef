// Administrative regions for the region pickers, from provinces to villages. Towns and villages are generated.

export interface Place {
  code: string
  name: string
}

const provinces: [string, string, string[]][] = [
  [
    '23',
    '黑龙江省',
    [
      '01哈尔滨市 02道里区 03南岗区 04道外区 08平房区 09松北区 10香坊区 11呼兰区 12阿城区 13双城区 23依兰县 24方正县 25宾县 26巴彦县 27木兰县 28通河县 29延寿县 83尚志市 84五常市',
      '02齐齐哈尔市 02龙沙区 03建华区 04铁锋区 06富拉尔基区 21龙江县 23依安县 24泰来县 25甘南县 27富裕县 29克山县 30克东县 31拜泉县 81讷河市',
      '03鸡西市 02鸡冠区 21鸡东县 81虎林市 82密山市',
      '04鹤岗市 02向阳区 21萝北县 22绥滨县',
      '05双鸭山市 02尖山区 21集贤县 22友谊县 23宝清县 24饶河县',
      '06大庆市 02萨尔图区 03龙凤区 06大同区 21肇州县 22肇源县 23林甸县 24杜尔伯特蒙古族自治县',
      '07伊春市 17伊美区 26南岔县 81铁力市',
      '08佳木斯市 03向阳区 04前进区 05东风区 11郊区 22桦南县 26桦川县 28汤原县 81同江市 82富锦市 83抚远市',
      '09七台河市 03桃山区 21勃利县',
      '10牡丹江市 03阳明区 05西安区 25林口县 83海林市 84宁安市 85穆棱市',
      '11黑河市 02爱辉区 23逊克县 24孙吴县 81北安市 82五大连池市 83嫩江市',
      '12绥化市 02北林区 21望奎县 22兰西县 23青冈县 24庆安县 25明水县 26绥棱县 81安达市 82肇东市 83海伦市',
    ],
  ],
  [
    '22',
    '吉林省',
    [
      '01长春市 02南关区 03宽城区 04朝阳区 12双阳区 13九台区 22农安县 82榆树市 83德惠市 84公主岭市',
      '02吉林市 02昌邑区 04船营区 21永吉县 81蛟河市 83舒兰市 84磐石市',
      '03四平市 02铁西区 03铁东区 22梨树县 23伊通满族自治县 82双辽市',
      '07松原市 02宁江区 21前郭尔罗斯蒙古族自治县 22长岭县 23乾安县 81扶余市',
      '08白城市 02洮北区 21镇赉县 22通榆县 81洮南市 82大安市',
    ],
  ],
  [
    '21',
    '辽宁省',
    [
      '01沈阳市 02和平区 03沈河区 14于洪区 23康平县 24法库县 81新民市',
      '07锦州市 02古塔区 26黑山县 27义县 81凌海市 82北镇市',
      '12铁岭市 02银州区 21铁岭县 23西丰县 24昌图县 82开原市',
    ],
  ],
  [
    '15',
    '内蒙古自治区',
    [
      '05通辽市 02科尔沁区 21科尔沁左翼中旗 23开鲁县 24库伦旗 26扎鲁特旗',
      '07呼伦贝尔市 02海拉尔区 21阿荣旗 22莫力达瓦达斡尔族自治旗 83扎兰屯市',
      '22兴安盟 01乌兰浩特市 21科尔沁右翼前旗 23扎赉特旗 24突泉县',
    ],
  ],
  ['11', '北京市', ['01市辖区 01东城区 02西城区 05朝阳区 08海淀区']],
  ['37', '山东省', ['01济南市 02历下区 03市中区 24平阴县', '14德州市 02德城区 23临邑县 24齐河县 81乐陵市']],
  // 东莞 and 中山 are cities without districts.
  ['44', '广东省', ['01广州市 03荔湾区 06天河区', '19东莞市', '20中山市']],
]

const streets = ['建设街道', '新华街道', '和平街道', '胜利街道']
const towns = ['兴隆镇', '永安镇', '双河镇', '太平镇', '长发镇', '民主乡', '红旗乡', '东兴乡', '福利乡', '新发镇']
const villages = ['永胜村', '兴农村', '东升村', '富强村', '团结村', '五一村', '向前村', '长青村', '双喜村', '和合村', '万发村']

/** The backend's own codes for the app's default province, city and district. All other regions have the standard codes. */
const backendCodes: Record<string, string> = {
  230000: '1400000000000000468',
  230100: '1400000000000000550',
  230102: '1400000000000000551',
}

const placesByParent = new Map<string, Place[]>([['', []]])
/** For provinces, cities and districts: the code of the region that contains them. */
const parentCodes = new Map<string, string>()

function addPlace(parent: string, standardCode: string, name: string): string {
  const code = backendCodes[standardCode] ?? standardCode
  placesByParent.set(parent, [...(placesByParent.get(parent) ?? []), { code, name }])
  parentCodes.set(code, parent)
  return code
}

for (const [province, provinceName, cities] of provinces) {
  const provinceCode = addPlace('', `${province}0000`, provinceName)
  for (const line of cities) {
    const [city, ...districts] = line.split(' ')
    const prefix = province + city.slice(0, 2)
    const cityCode = addPlace(provinceCode, `${prefix}00`, city.slice(2))
    placesByParent.set(cityCode, [])
    for (const district of districts) addPlace(cityCode, prefix + district.slice(0, 2), district.slice(2))
  }
}

/** Returns `count` names. The same code always leads to the same names. */
function pick(names: string[], code: string, count: number): string[] {
  const start = Number(code) % names.length
  return Array.from({ length: count }, (_, index) => names[(start + index) % names.length])
}

function createTowns(code: string, district: string): Place[] {
  const isUrban = district.endsWith('区')
  const countyTown = district.length > 2 && district.length < 5 ? [`${district.slice(0, -1)}镇`] : []
  return [
    ...(isUrban ? pick(streets, code, 3) : []).map((name, index) => ({ code: `${code}00${index + 1}`, name })),
    ...[...(isUrban ? [] : countyTown), ...pick(towns, code, isUrban ? 2 : 5)].map((name, index) => ({
      code: `${code}${100 + index}`,
      name,
    })),
  ]
}

/** The regions directly inside a region; without a code, all provinces. */
export function listPlaces(code = ''): Place[] {
  const savedPlaces = placesByParent.get(code)
  if (savedPlaces) return savedPlaces
  if (parentCodes.has(code)) return createTowns(code, getPlaceName(code))
  const isTown = parentCodes.has(getParentCode(code)) && !!getPlaceName(code)
  if (!isTown || getPlaceName(code).endsWith('街道')) return []
  return pick(villages, code, 6).map((name, index) => ({ code: `${code}${201 + index}`, name }))
}

/** The code of a town or village is the code of its parent region plus three digits. */
export const getParentCode = (code: string): string => parentCodes.get(code) ?? code.slice(0, -3)

export function getPlaceName(code = ''): string {
  return listPlaces(getParentCode(code)).find((place) => place.code === code)?.name ?? ''
}
