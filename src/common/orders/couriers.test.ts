/*
 * Checks by example that the first company whose pattern fits wins: JD12345678 has ten characters,
 * so YTO takes it before JD is asked, while jd123 reaches JD.
 */
import { expect, test } from 'vitest'
import { companyOf } from './couriers'

test.each([
  ['SF1234567890', 'SF'],
  ['sf1234567890', 'SF'],
  ['SF12345678901', ''],
  ['2008123', 'ZTO'],
  ['5123456789', 'ZTO'],
  ['1234567890', 'YTO'],
  ['JD12345678', 'YTO'],
  ['1912345678901', 'YD'],
  ['1312345678901', ''],
  ['A12345678901B', 'YZPY'],
  ['EA123456789CS', 'EMS'],
  ['EA123456789cs', ''],
  ['jd123', 'JD'],
  ['DPL1', 'DBL'],
  ['JT1234567890123', 'JTSD'],
  ['', ''],
])('the number %s is of the company "%s"', (number, code) => expect(companyOf(number).code).toBe(code))
