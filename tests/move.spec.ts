/*
 * Plays a move on two phones, and then compares the office's tables and documents with what was
 * entered. The surveyor's work reaches the office by sending, the office adds the diary entries,
 * and the driver's phone signs in before it loses the network. From then on the driver's work
 * stays on the device, through two restarts, until it is sent at the depot. The steps form one
 * chain: later ones rely on the numbers, names and amounts of earlier ones, so a changed entry
 * must also be changed in the expected rows at the end.
 */
import { officeJob } from './move/officeJob';
import { screensOf } from './move/screens';
import { expect, Phone, test } from './support/phone';

/**
 * The office gives its diary entries these texts, and the driver's steps find the entries by them,
 * so both sides must use the same constant.
 */
const LOADING = 'Collect from the Moreaus';
const UNLOADING = 'Deliver to the Moreaus';

test('a whole move, from the survey to the payment and mostly without a network, arrives in the office completely and once', async ({
  phone,
  device,
  office,
}) => {
  // Jo Smith surveys the house, and Karim Bell drives the truck. Each has a phone.
  const jo = screensOf(phone);
  // This is assigned anew after each start of the device, because the screens belong to one
  // `Phone`. Steps must read it when they run, and not keep screens from before a restart.
  let karim: typeof jo;

  async function killAndRestartApp(): Promise<void> {
    await device.kill();
    // The app starts without a network, so it can only show what the device has stored. Nobody
    // signs in again here, which relies on `remember` at the driver's first sign-in.
    karim = screensOf(new Phone(await device.start({ offline: true })));
    await karim.phone.expectTodaysWork();
  }

  await test.step('Jo signs in, and drives to a place without a network', async () => {
    await jo.phone.startWork('JS');
    // The sign-in comes first, while the network is still there. The job, the estimate and the
    // signature are then made offline.
    await jo.phone.setOffline(true);
  });

  await test.step('Jo adds the job', async () => {
    await jo.jobs.add({ first: 'Luc', last: 'Moreau', from: 'Hallbrook', to: 'Westerby' });
  });

  await test.step('Jo estimates what has to be moved, and takes a photo in each room', async () => {
    await jo.inventory.openEstimate();
    await jo.inventory.add('Kitchen', ['Chair', 'Chair', 'Dining table'], { photo: true });
    await jo.inventory.add('Bedroom', ['Double bed'], { photo: true });
    // Pieces are counted, not lines: two chairs, a table and a bed make 4, although the office
    // later lists the chairs as one line with the quantity 2.
    await jo.inventory.expectItemCount(4);
  });

  await test.step('Jo enters the price, and the customer signs the quotation', async () => {
    await jo.account.charge('Removal', '400');
    await jo.reports.run('Quotation');
    // The rate of 400 appears with a fifth added: 400 + 80 = 480.00. The office's charge line is
    // expected to have the same amount.
    await jo.reports.expectText('480.00');
    await jo.reports.signAsCustomer();
    await jo.reports.showPdf();
  });

  await test.step('With a network again, Jo sends everything', async () => {
    // This must be finished before the next step, in which the office looks up the job by the
    // customer's name.
    await jo.sync.sendAll();
    await jo.sync.expectNothingPending();
  });

  await test.step('The office adds the two days of the move to the diary', async () => {
    const job = await officeJob(office, 'Moreau');
    await job.addDiaryEntry('Uplift', '07:00', LOADING);
    await job.addDiaryEntry('Delivery', '12:00', UNLOADING);
  });

  await test.step('Karim signs in at the depot, and loses the network afterwards', async () => {
    // The second phone starts with a network, because it has yet to receive the job and its diary
    // entries.
    karim = screensOf(new Phone(await device.start()));
    await karim.phone.startWork('KB', { remember: true });
    await karim.phone.setOffline(true);
  });

  await test.step('Karim checks the vehicle', async () => {
    const { questions } = karim;
    await questions.openVehicleCheck();
    await questions.pick('Vehicle', 'T7');
    await questions.answer('Are the tyres in order?', 'Yes');
    await questions.answer('Do all lights work?', 'Yes');
    await questions.answer('Is there new damage?', 'No');
    // The digits are tapped one by one and confirmed with OK, so the stored answer is "42". The
    // blankets below are a single choice, "40".
    await questions.pick('Reading of the odometer', '4', '2', 'OK');
    await questions.pick('Blankets on board', '40');
    await questions.switchOn('Straps and dollies on board');
    await questions.finish();
  });

  await test.step('Karim starts the uplift, and numbers and packs the items', async () => {
    await karim.diary.start(LOADING);
    await karim.openTask('Inventory');
    // These 4 pieces are the surveyor's estimate, which has come to this phone by way of the
    // office.
    await karim.inventory.expectItemCount(4);
    await karim.inventory.switchToActual();
    // Numbers follow the order of adding: the bed gets 101, the chairs 102 and 103, and the table
    // 104. The ticks and the expected rows below use these numbers.
    await karim.inventory.setFirstNumber(101);
    await karim.inventory.add('Bedroom', ['Double bed']);
    await karim.inventory.add('Kitchen', ['Chair', 'Chair', 'Dining table'], { photo: true });
    await karim.inventory.pack('Dining table', 'Tape');
    await karim.inventory.noteCondition('Dining table', 'Scratched', 'top');
  });

  await test.step('The battery dies, and Karim continues after a restart', async () => {
    // Nothing has been sent since the network was lost, so the numbers, the packing and the
    // condition must survive on the device itself.
    await killAndRestartApp();
    await karim.diary.resume(LOADING);
  });

  await test.step('Karim enters materials and hours', async () => {
    await karim.materials.book('Dolly', 2);
    await karim.times.book('Karim Bell', '07:00', '10:30');
  });

  await test.step('Karim ticks every item as it is loaded', async () => {
    await karim.checks.open();
    await karim.checks.addCheck('Loading');
    await karim.checks.tick(101, 102, 103, 104);
    await karim.checks.expectCount('Loading', 4, 4);
    await karim.diary.complete(LOADING);
  });

  await test.step('At the new house, a chair is missing', async () => {
    await karim.diary.start(UNLOADING);
    await karim.checks.open();
    await karim.checks.addCheck('Delivery');
    // Number 103, the second chair, is left out on purpose, and is reported as missing next.
    await karim.checks.tick(101, 102, 104);
    await karim.checks.reportMissing(103);
  });

  await test.step('The battery dies again, and the ticks are still there', async () => {
    await killAndRestartApp();
    await karim.diary.resume(UNLOADING);
    await karim.checks.open();
    // The missing chair stays in the total but does not count as ticked: 3 of 4.
    await karim.checks.expectCount('Delivery', 3, 4);
    await karim.checks.expectMissing(103);
  });

  await test.step('The customer answers questions about the move, and signs', async () => {
    const { questions } = karim;
    await questions.handToCustomer('1. After the move');
    await questions.answer('How did you like the crew?', 'Good');
    await questions.answer('Would you move with us again?', 'Yes');
    await questions.write('What could be better?', 'Find my chair');
    await questions.signAsCustomer();
    await questions.finish();
    await questions.leaveCustomerPages('crate');
  });

  await test.step('Karim receives the payment, and the customer signs two receipts', async () => {
    await karim.account.takePayment('Luc Moreau', '400.00');
    await karim.reports.expectText('400.00');
    await karim.reports.signAsCustomer();
    await karim.reports.showPdf();
    await karim.reports.run('Delivery receipt');
    await karim.reports.signAsCustomer();
    await karim.reports.showPdf();
  });

  await test.step('Karim enters the last hours, and completes the diary entry', async () => {
    await karim.times.book('Karim Bell', '12:00', '14:00');
    await karim.diary.complete(UNLOADING);
  });

  await test.step('Back at the depot, Karim sends everything', async () => {
    await karim.sync.sendAll();
    await karim.sync.expectNothingPending();
  });

  const job = await officeJob(office, 'Moreau');

  await test.step('The office has every address, item and tick, and none of them twice', async () => {
    // A job that arrived twice would give a second number here, and the comparison of the whole
    // list would fail.
    expect(job.numbers).toEqual([expect.stringMatching(/^R\d+$/)]);
    expect(await job.tablesWithOldNumber()).toEqual([]);
    expect(await job.listRows('Custcon', 'cctype', 'ccsuburb')).toEqual(['Delivery, Westerby', 'Uplift, Hallbrook']);
    // Lines with "A" are packed items, with their number. Those with "E" are the estimate.
    expect(await job.listRows('Reminvent', 'rcactuals', 'rcno', 'rcroom', 'rcest', 'rcdesc')).toEqual([
      'A, 101, Bedroom, 1, Double bed',
      'A, 102, Kitchen, 1, Chair',
      'A, 103, Kitchen, 1, Chair',
      'A, 104, Kitchen, 1, Dining table',
      'E, Bedroom, 1, Double bed',
      'E, Kitchen, 1, Dining table',
      'E, Kitchen, 2, Chair',
    ]);
    expect(await job.listRows('Reminvent', 'rcno', 'rcpacktype', 'rccondition')).toContain(
      '104, Tape (1), Scratched top',
    );
    // The results of the loading and of the delivery: "Y" for found, "M" for missing.
    expect(await job.listRows('Reminvent', 'rcno', 'rcmarkoff1', 'rcmarkoff2', 'rcmarkby2')).toEqual([
      '101, Y, Y, KB',
      '102, Y, Y, KB',
      '103, Y, M, KB',
      '104, Y, Y, KB',
    ]);
  });

  await test.step('The office has every hour, material, charge and answer', async () => {
    // The hours follow from the times: 07:00 to 10:30 is 3.5, and 12:00 to 14:00 is 2. The tape
    // was never booked as a material, but comes from packing the dining table.
    expect(await job.listRows('Remcost', 'rcdesc', 'rcstart', 'rcfinish', 'rcact')).toEqual([
      'Dolly, 2',
      'Karim Bell, 07:00, 10:30, 3.5',
      'Karim Bell, 12:00, 14:00, 2',
      'Mattress cover, 0',
      'Tape, 1',
    ]);
    // Taking the first invoice apart from the rest shows a duplicate at once, and gives the number
    // that the charge line must carry.
    const [invoiceNumber, ...otherInvoices] = await job.listRows('Custinvh', 'ciinv');
    expect(otherInvoices).toEqual([]);
    expect(await job.listRows('Custinvd', 'ciinv', 'ciddesc', 'cidvalue')).toEqual([
      `${invoiceNumber}, Removal, 480.00`,
    ]);
    expect(await job.listRows('Diary', 'dddesc', 'ddcompletedby')).toEqual([
      'Delivery, KB',
      'Payment received from Luc Moreau, KB',
      'Survey',
      'Uplift, KB',
    ]);
    expect(await job.answers('VehicleCheck')).toEqual(['T7', 'Yes', 'Yes', 'No', '42', '40', 'Yes']);
    expect(await job.answers('ClientFeedback')).toEqual(['Good', 'Yes', 'Find my chair', 'Signed']);
  });

  await test.step('The office has every photo, signature and PDF', async () => {
    // Three photos are expected from three calls with `photo: true`. Each belongs to the last item
    // of its call, hence two of the dining table: one from the estimate and one from the packing.
    expect(await job.listRows('File', 'fitype', 'fidesc')).toEqual([
      'Photo, Dining table',
      'Photo, Dining table',
      'Photo, Double bed',
      'Report, After the move Review',
      'Report, Delivery receipt-3902',
      'Report, Quotation',
      'Report, Receipt',
      'Signature, Client Signature Delivery receipt-3902',
      'Signature, Client Signature Quotation',
      'Signature, Client Signature Receipt',
      'Signature, ClientFeedback-FeedbackSign',
    ]);
    // The packed bed is absent, because the driver added it without a photo.
    expect(await job.itemsWithPhoto()).toEqual(['A, Dining table', 'E, Dining table', 'E, Double bed']);
    // The company's logo and the customer's signature are the pictures in the documents.
    for (const [title, expectedText, pictures] of [
      ['Quotation', /Luc Moreau.*Removal.*480\.00/, 2],
      ['Vehicle check Review 701', /Vehicle T7.*odometer 42/, 0],
      ['After the move Review', /Find my chair/, 1],
      ['Receipt', /Luc Moreau.*400\.00/, 2],
      ['Delivery receipt-3902', /104 Dining table.*Scratched top/, 2],
    ] as const) {
      // The title is passed as the message too, so that a failure tells which document is wrong.
      // The patterns also fix the order of the texts.
      expect(await job.readDocument(title, phone.page), title).toEqual({
        text: expect.stringMatching(expectedText),
        pictures,
      });
    }
  });
});
