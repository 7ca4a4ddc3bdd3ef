// What the bank and the platform tell about pledged grain: taken as security, given back, or sold.
import type { CloseOutNotice, PledgeNotice, ReleaseNotice, SuperviseContract } from '@/api/grainBank'
import { div, mul } from '../../../src/utils/decimal'
import { accountOf } from '../../account'
import { day, newId, part } from '../../core'
import type { World } from '../../core'
import { contract, storeDocument } from '../../pages/documents'
import { listedPrice } from '../../trade/market'
import { warehouseOf } from '..'
import { platformOf } from '../places'
import { isInForce, protocolOf, toTonnes } from '../store'
import type { Receipt } from '../store'

const RATE = 0.7
const FUNDER = '绥禾农村商业银行'

const files = part(() => new Map<string, string>())
/** A notice keeps its file. */
function fileOf(world: World, title: string, number: string): string {
  const own = files(world)
  if (!own.has(number)) own.set(number, storeDocument({ ...contract(title, accountOf(world).person.realName ?? ''), signedOn: day() }))
  return own.get(number)!
}

const perTonne = ({ place, grain, findings }: Receipt) => mul(listedPrice(place.name, grain, findings.waterContent ?? 14), 1000)
const platformNameOf = (world: World, receipt: Receipt) => platformOf(protocolOf(warehouseOf(world), receipt.protocolCode)?.platformId)?.name

/** One for each paper that holds grain as security. */
export function pledgeNotices(world: World, owner: string): PledgeNotice[] {
  const groups = new Map<string, Receipt[]>()
  for (const receipt of warehouseOf(world).receipts.filter((one) => one.owner === owner)) {
    for (const { by } of receipt.ties.filter(({ kind }) => kind === 'pledge')) groups.set(by, [...(groups.get(by) ?? []), receipt])
  }
  return [...groups].map(([number, receipts]) => ({
    pledgeConfirmNo: `ZY${number.slice(2)}`,
    loanReceiptNo: number,
    pledgePrice: perTonne(receipts[0]),
    pledgeRate: RATE,
    pledgeBorrowAmount: Math.round(receipts.reduce((sum, one) => sum + div(mul(one.kilograms, perTonne(one)), 1000), 0)),
    pledgeDate: (receipts[0].history.filter(({ kind }) => kind === 'pledge').at(-1)?.at ?? day()).slice(0, 10),
    filePath: fileOf(world, '质押确认书', number),
    funderName: FUNDER,
    platformName: platformNameOf(world, receipts[0]),
    customerName: accountOf(world).person.realName,
    superviseContractNo: `JG-${receipts[0].protocolCode}`,
    snList: receipts.map((one) => one.number),
  }))
}

/** One for each time that pledged grain was given back. */
export const releaseNotices = (world: World, owner: string): ReleaseNotice[] =>
  warehouseOf(world).receipts.flatMap((receipt) =>
    receipt.history
      .filter((one) => one.kind === 'release' && one.owner === owner)
      .map(({ at, kilograms }) => {
        const money = Math.floor(div(mul(kilograms, perTonne(receipt), RATE), 1_000_000)) * 1000
        const tonnes = toTonnes(kilograms)
        const contractNo = `JY${at.slice(0, 10).replaceAll('-', '')}${receipt.id.slice(-4)}`
        return {
          contractNo,
          customerName: accountOf(world).person.realName,
          loanMoney: money,
          repaidMoney: money,
          repaymentMoney: money,
          pledgeAmount: tonnes,
          releasePledgeAmount: tonnes,
          finAmount: tonnes,
          releaseDate: at.slice(0, 10),
          filePath: fileOf(world, '解押通知书', contractNo),
          funderName: FUNDER,
          platformName: platformNameOf(world, receipt),
        }
      }),
  )

/** Old customers had a bad year once: grain of a loan that they didn't repay was sold. */
const sales = part((world) =>
  [1, 3, 5].map((closeoutStatus, index): CloseOutNotice => {
    const [amount, price] = [32 + index * 11, 2180 + index * 15]
    const isSold = closeoutStatus > 2
    return {
      loanReceiptNo: `JK2025${String(1104 + index * 7)}0${index + 3}`,
      sellDate: day(-4 - index * 6),
      closeoutStatus,
      closeoutList: isSold ? [{ amount, sellAmount: amount, sellPrice: price, sellMoney: mul(amount, price) }] : [],
      contractNo: `PC${newId().slice(-10)}`,
      platformName: warehouseOf(world).receipts[0]?.place.companyName,
      signDate: day(-4 - index * 6),
    }
  }),
)
export const closeOutNotices = (world: World, owner: string) => (owner === accountOf(world).person.idCardNum && warehouseOf(world).receipts.length ? sales(world) : [])

/** Who watches over the grain that a protocol's customer pledges. */
export const supervision = (world: World, owner: string): SuperviseContract[] =>
  warehouseOf(world)
    .protocols.filter((one) => one.owner === owner && isInForce(one))
    .map(({ code, platformId, signedOn = day() }) => ({
      contractNo: `JG-${code}`,
      customerName: accountOf(world).person.realName,
      funderName: FUNDER,
      platformName: platformOf(platformId)?.name,
      signDate: signedOn,
      filePath: fileOf(world, '质押监管协议', `JG-${code}`),
    }))

