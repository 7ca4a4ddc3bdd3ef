// What can secure a loan: receipts, orders of planting, and the grain of shipping contracts, told alike.
import type { CollateralReceipt, CreditReceipt, getEffectiveShippingContractList, PledgedContract, ShippingPledge } from '@/api/finance'
import { add, mul, sumIfAllKnown } from '@/utils/decimal'

export type Collateral = CollateralReceipt & { [Key in keyof Omit<ShippingPledge, 'pledgeId'>]?: ShippingPledge[Key] | null }

type Contracts = NonNullable<Awaited<ReturnType<typeof getEffectiveShippingContractList>>['data']>

/** The grain of all contracts. What a pledge doesn't say itself, its contract does. */
export const pledgesOf = (contracts: Contracts): Collateral[] =>
  contracts.flatMap((contract) =>
    (contract.finShippingContractPledgeOptionList ?? []).map((pledge) => {
      const contractNo = pledge.contractNo ?? contract.contractNo
      return {
        id: pledge.pledgeId,
        contractId: pledge.contractId,
        consignorId: pledge.consignorId ?? contract.consignorId ?? '',
        contractNo,
        agreementSn: contractNo,
        pledgeConfirmNo: pledge.pledgeConfirmNo,
        sn: pledge.pledgeConfirmNo,
        pledgeLevel: pledge.pledgeLevel,
        title: pledge.title,
        grainVarietyName: pledge.varietyName,
        amount: pledge.shipmentQuantity,
        amountUnit: '吨',
        actualEstimateValue: pledge.selectedContractValue ?? pledge.pledgeTotalAmount,
        pledgeTotalAmount: pledge.pledgeTotalAmount,
        billingDate: pledge.contractSignDate,
      }
    }),
  )

const figure = (value?: number | null) => (value === undefined || value === null ? null : Number(value))

export const contractPledge = (one: Collateral): PledgedContract => ({
  contractId: one.contractId ?? null,
  contractNo: one.contractNo ?? null,
  pledgeId: one.id ?? null,
  pledgeConfirmNo: one.pledgeConfirmNo ?? one.sn ?? null,
  pledgeLevel: one.pledgeLevel ?? null,
  selectedContractValue: figure(one.actualEstimateValue),
  title: one.title ?? null,
  varietyName: one.grainVarietyName ?? one.varietyName ?? null,
  shipmentQuantity: figure(one.amount),
  pledgeTotalAmount: figure(one.pledgeTotalAmount),
  contractSignDate: one.billingDate ?? one.contractSignDate ?? null,
})

/** A receipt under a credit line, told like one that was chosen. */
export const creditCollateral = ({ sn, varietyName, amount, amountUnit, assessPrice, billingDate }: CreditReceipt): Collateral => ({
  id: sn,
  sn,
  grainVarietyName: varietyName,
  amount,
  amountUnit,
  billingDate,
  actualEstimateValue: mul(assessPrice, amount),
})

/** The goods under a credit line: how much there is, and how much of it is pledged. */
export function creditGoods(receipts: CreditReceipt[]) {
  return {
    unit: receipts[0]?.amountUnit ?? '',
    amount: add(...receipts.map(({ amount }) => amount)),
    value: sumIfAllKnown(receipts.map(({ amount, assessPrice }) => mul(assessPrice, amount))),
    pledged: add(...receipts.map(({ pledgeAmount }) => pledgeAmount)),
    // Of a receipt that isn't pledged nothing is told.
    pledgedValue: sumIfAllKnown(receipts.map(({ pledgeAmount = 0, assessPrice }) => mul(assessPrice, pledgeAmount))),
  }
}
