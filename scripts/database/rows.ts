// Written by "npm run types" from xml/datamap.xml and tools/columnNotes.txt. Change those files, and run it again.

/** What the rows of all tables have. */
export interface Row {
  /** The row ID on this device. The server has keys of its own. */
  tableID: number;
}

/** A text of the app or of the office, with its translations. */
export interface Language extends Row {
  /** The server's key of the translation. */
  rowid: string;
  ltype: string;
  ltable: string;
  lfield: string;
  lcode: string;
  /** The server's ID of the translation. */
  lid: string;
  cid: string;
  /** The English text. `l2` to `l20` have the other languages. The code of a language has its number (`csort`). */
  l1: string;
  l2: string;
  l3: string;
  l4: string;
  l5: string;
  l6: string;
  l7: string;
  l8: string;
  l9: string;
  l10: string;
  l11: string;
  l12: string;
  l13: string;
  l14: string;
  l15: string;
  l16: string;
  l17: string;
  l18: string;
  l19: string;
  l20: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  lsyncstatus: string;
  /** The date on which the server has last sent the row. */
  lsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  lsynctoken: string;
  /** The time at which the server has last sent the row. */
  lsynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A code of the office: a setting, an employee, a vehicle, a menu entry, an entry of a list and so on (`ctype`). */
export interface ReferenceData extends Row {
  /** The server's key of the code. */
  rowid: string;
  codeid: string;
  /** What the code is, such as "Setting", "Menu", "Payemp" (an employee), "Furniture" or "Object". */
  ctype: string;
  /** The code itself, such as "JS". It identifies the row among those of the same type. */
  ccode: string;
  /** The name that the user reads, such as "Jo Smith". */
  cdesc: string;
  /** The value of a parameter. For a setting, what the user has chosen instead of the default (`ckeyaction`). */
  cvalue: string;
  /** A long text, such as that of a help page, a template or a question. */
  ccomments: string;
  /** Depends on the type: the submenu of a menu entry, the review of a question, the level of an event. */
  cdefault: string;
  cstatus: string;
  /** Depends on the type: how a question is answered ("radio"), how a setting is changed ("Toggle"). */
  cex: string;
  /** A colour: the number of a destination's colour, or the colour of a symbol on photos ("#cc0000"). */
  cpackfilter: string;
  /** The colour of a menu entry's icon: its number in the palette, or "#0b66c3". */
  cdefapply: string;
  cdefservice: string;
  /** The type of a product that can be charged: "I" for a real item. Others, such as totals, have no price. */
  cdisplaycode: string;
  cdestination: string;
  /** Depends on the type: the default of a setting, the page of a menu entry, the action of a diary entry. */
  ckeyaction: string;
  /** The position in lists, such as "010". For a language, the number of its column: 2 stands for `Language.l2`. */
  csort: string;
  /** The diaries that list entries with this action, such as "O,A". */
  cdiary: string;
  /** "Y" if diary entries with this action are appointments. */
  cisappt: string;
  /** "Y" if diary entries with this action are tasks. */
  cistask: string;
  ciswaybill: string;
  /** "Y" if photos can be added to the answer of this question. */
  ciscomment: string;
  cisdoc: string;
  /** The types of jobs for which the code is meant, such as "DOM,OFF". If empty, all. */
  cdomtypes: string;
  /** The types of jobs for which the code is not meant. */
  cextypes: string;
  /** Depends on the type: the actions for which a menu shows the entry, or the parameters of a report. */
  cjobtypes: string;
  /** The branches for which the code is meant. If empty, all. */
  cbranches: string;
  /** Depends on the type: the menu of an entry ("Jobs"), or the choices of a setting or question ("Yes,No"). */
  cprogram: string;
  /** The phone number of a person or branch. */
  cphone: string;
  cphone1: string;
  cfax: string;
  /** The e-mail address of a person. */
  cemail: string;
  cweb: string;
  cacn: string;
  /** The code of the tax on a product, such as "VAT". */
  ctax: string;
  cbpay: string;
  /** The first line of the address of a branch or an employee. */
  cadd1: string;
  /** The second line of the address of a branch or an employee. */
  cadd2: string;
  /** The town of a branch or an employee. */
  csuburb: string;
  cstate: string;
  /** The postcode of a branch or an employee. */
  cpost: string;
  ccountry: string;
  ccountrycode: string;
  coffadd1: string;
  coffadd2: string;
  coffsuburb: string;
  coffstate: string;
  coffpost: string;
  /** The branch to which the person, vehicle or location belongs, such as "HAL". */
  cbranch: string;
  /** The other branches that may use the code. If empty, all. For a work of art, the year in which it was made. */
  cshowbrch: string;
  /** The types of jobs for which lists offer the code. If empty, all. */
  cshowcc: string;
  /** The volume of a product in asset management. If it is empty or 0, `cmeters` counts. */
  ccube: string;
  /** "C" for furniture for corporate jobs, and for employees who only see this furniture. */
  cdaskarel: string;
  cestimator: string;
  cmovemanager: string;
  /** An amount: the price of a product, the insured value of furniture. For a tax, its percentage. */
  ccost: string;
  cdatefrom: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  cdatefromiso: string;
  /** The name or number that people use: "T7" for a vehicle, "Jo Smith" for crew, "20001A" for an object. */
  cnumber: string;
  /** The price of one piece of a material. */
  cprice: string;
  /** The volume of one piece, in the company's unit. */
  cmeters: string;
  /** The volume of an object in cubic feet. */
  cothervol: string;
  /** The rooms in which the furniture is usual, such as "LIV,STU". For an object, what it is a part of. */
  cdeftype: string;
  /** The packing material of the furniture (its `cshort`), if the office allows only one for each item. */
  cdefpack: string;
  cpackcode: string;
  cpackdesc: string;
  /** The quantity of the material in `cdefpack`. */
  cpackused: string;
  /** How much of the material is needed for one unit of volume. */
  cpackvolused: string;
  cpackmeters: string;
  cpackmarkup: string;
  /** The pack method of a material, such as "PBO" (packed by the owner). */
  cpackmethod: string;
  /** The number of the container in which the object is packed, such as "30001P". */
  cpackapply: string;
  /** If containers are packed in each other: their numbers, with commas between. */
  cpackapplymore: string;
  cpackunique: string;
  /** The packing materials of the furniture, such as "CTN,,2". For an object, the artist or type. */
  cpacktypelist: string;
  /** "Crate" for a material that is a crate. For an object, the type of its container. */
  cpacktype: string;
  /** "Y" for a material in which items are wrapped. */
  cwrap: string;
  /** The weight of one piece in pounds. */
  clbs: string;
  /** The weight of one piece in kilograms. */
  ckgs: string;
  /** The corporate client to whom the product belongs (`Removal.rcorpid`). */
  ccustid: string;
  /** For a type of jobs: "F" for fine art, "C" for the assets of corporate clients. */
  ccorporate: string;
  /** A short name, such as "JS" for crew or "Carton" for a material. For an object, the client's own reference. */
  cshort: string;
  /** The name under which diary entries list the person. For a product in asset management, its sub-group. */
  cdiaryname: string;
  /** "Y" for a material that is a carton. For an object, its owner. */
  ccarton: string;
  /** The special care that the furniture needs. For an object, its material, such as "Oil on canvas". */
  cspecial: string;
  cbulky: string;
  /** The name of the file with the object's photo at the office. */
  chire: string;
  /** The client's own reference of an object. */
  ciso: string;
  cbreakable: string;
  /** The height, in the company's unit. */
  cheight: string;
  /** The width, in the company's unit. */
  cwidth: string;
  /** The length, in the company's unit. */
  cdepth: string;
  /** What an object is: "Artwork", "Component" (a part of a work), "Container" or "Product". */
  cextra: string;
  /** The colour of a product in asset management. */
  ccolour: string;
  cfinish: string;
  /** The group of furniture or products, such as "Living". */
  cgroup: string;
  csubgroup: string;
  /** The condition of an object, such as "Scratched". */
  ccondition: string;
  /** The icon of a menu entry or help page. A setting with "X" can't be changed on the device. */
  cmethod: string;
  /** "Estimated" or "Actual" if the catalogue offers the entry only for items of this kind. */
  cestact: string;
  /** Where an object is, such as "ART-1". */
  clocation: string;
  /** The day on which the object was moved to its location. */
  clocdate: string;
  /** The date of the column without "ISO", as an ISO date: "2026-12-27". */
  clocdateISO: string;
  /** The time at which the object was moved to its location. */
  cloctime: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  csyncstatus: string;
  /** The date on which the server has last sent the row. */
  csyncdate: string;
  /** When the server has last sent the row, in UTC. */
  csynctoken: string;
  /** The time at which the server has last sent the row. */
  csynctime: string;
  cunique: string;
  /** Depends on the type: the CSS classes of a menu entry, the destination for a transport method. */
  cdefaultview: string;
  /** Depends on the type: the group of a setting, the column that is stored as the answer to a question. */
  cprogramtype: string;
  /** "Yes" if some answers to the question send a message. */
  csendmessage: string;
  /** The answers that send a message, such as "No". For a button, what it does: "sync" or "clear". */
  csendanswers: string;
  /** For a question whose answer sends a message: a comment that is added to the message. */
  csendcomment: string;
  cstatusupdate: string;
  /** For a question whose answer sends a message: how it is sent, such as "Message" or "Email". */
  csendtype: string;
  /** For a question whose answer sends a message: who gets it. */
  csendto: string;
  /** For a follow-up, the code of the question on which it depends. */
  ccondparent: string;
  /** For a follow-up, the answers that make it necessary, such as "Yes". */
  ccondanswers: string;
  /** The actions of diary entries at which the question is asked. If empty, all. */
  cactions: string;
  /** The furniture that the app offers to add when this room is selected, such as "DINTAB,CHAIR". */
  cdefaultinventory: string;
  /** The notifications that the employee gets by e-mail. */
  cnotify: string;
  clastuseddate: string;
  /** The day on which the object was last used, as an ISO date. */
  clastuseddateISO: string;
  /** The job for which the object was last used. */
  clastusedref: string;
  /** The date of a container's security check. */
  cdate: string;
  /** The date of the column without "ISO", as an ISO date: "2026-12-27". */
  cdateISO: string;
  /** The employee's language, such as "German". */
  clanguage: string;
  cinventtype: string;
  /** A seal of the container. */
  cseal1: string;
  /** A seal of the container. */
  cseal2: string;
  /** A seal of the container. */
  cseal3: string;
  /** A seal of the container. */
  cseal4: string;
  /** A seal of the container. */
  cseal5: string;
  /** A seal of the container. */
  cseal6: string;
  /** A value of an object under a label that its owner has chosen (`Code.projnolabel`). */
  cprojno: string;
  clot: string;
  /** A value of an object under a label that its owner has chosen (`Code.sidemarklabel`). */
  csidemark: string;
  /** A value of an object under a label that its owner has chosen (`Code.sourcelabel`). */
  csource: string;
  /** The label of `cprojno`, such as "Exhibition". */
  projnolabel: string;
  /** The label of `csidemark`. */
  sidemarklabel: string;
  /** The label of `csource`. */
  sourcelabel: string;
  /** The model of a vehicle or product. */
  cmodel: string;
  /** The make of a vehicle. */
  cmake: string;
  /** The year of a vehicle. */
  cyear: string;
  /** The serial number of a product in asset management. */
  cserial: string;
  /** The office's number of the employee, such as "104". */
  payid: string;
  /** The server's ID of a person or vehicle. For an employee, this is their `ccode` as crew ("Labour"). */
  inid: string;
  /** The number of pieces of which a product consists. */
  cpieces: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
  /** The branches whose jobs the employee may see. If empty, all. */
  cbranchread: string;
  cbranchwrite: string;
  /** The types of jobs that the employee may see. If empty, all. */
  cccread: string;
  cccwrite: string;
  /** "Y" for a vehicle that the catalogue offers for the inventory. */
  ctemplate: string;
}

/** An entry of the diary: an appointment at which a crew works on a job, a task, a payment, news and so on. */
export interface DiaryEntry extends Row {
  /** The server's key of the entry. An entry from this device has a temporary ID, which begins with "-". */
  ddid: string;
  inid: string;
  /** The server's key of the cost option. */
  chid: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** The code of the action, such as "PACKUP". For other entries, a name such as "Payment" or "News". */
  ddtype: string;
  /** The kind of the action, which is the same for similar ones: "Uplift" for "Pack and uplift". */
  ddkeyaction: string;
  /** The name of the action, such as "Pack and uplift". */
  dddesc: string;
  /** The day of the entry, such as "27/12/26". */
  dddate: string;
  /** The day of the entry, as an ISO date. */
  dddateiso: string;
  /** When the crew has to be at the address, such as "08:30". */
  ddonsite: string;
  /** When the work starts, such as "08:00". */
  ddtime: string;
  /** The hours of the breaks: 0.5 is half an hour. */
  ddbreak: string;
  /** When the work was finished, such as "16:00". */
  ddfinish: string;
  /** The estimated hours. Forms show 1.5 as "1.30". */
  ddhours: string;
  ddhoursest: string;
  /** The worked hours. Forms show 1.5 as "1.30". */
  ddhoursact: string;
  /** The code of the branch, such as "HAL". */
  ddbranch: string;
  /** The codes of the employees to whom the entry is assigned, such as "JS,KB". */
  ddassigned: string;
  /** "Y" when the work is completed, "S" when it has started. */
  ddcompleted: string;
  /** The code of the employee who has completed or started the work. */
  ddcompletedby: string;
  ddcancelled: string;
  /** A short comment on the entry. For news, the headline. */
  ddcomment: string;
  /** The details of the entry, which can be formatted. For a payment, its receipt. */
  dddebrief: string;
  /** The estimated number of vehicles. */
  ddvehest: string;
  /** The estimated number of people. */
  ddlabest: string;
  /** The vehicles at work, such as "T7,T9". */
  ddvehact: string;
  /** The crew: codes or names of people, such as "JS,KB". */
  ddlabact: string;
  /** The address from which items are collected, or "Uplift" for that of the job. */
  ddfrom: string;
  /** The first line of the address from which items are collected. Some offices use `ddfrom` instead. */
  ddfadd1: string;
  /** The second line of the address from which items are collected. */
  ddfadd2: string;
  /** The town from which items are collected. */
  ddfsub: string;
  /** The postcode of the address from which items are collected. */
  ddfpost: string;
  /** How to get into the address from which items are collected, such as "Stairs". */
  ddfaccess: string;
  /** The address to which items are delivered, or "Delivery" for that of the job. */
  ddto: string;
  /** The first line of the address to which items are delivered. Some offices use `ddto` instead. */
  ddtadd1: string;
  /** The second line of the address to which items are delivered. */
  ddtadd2: string;
  /** The town to which items are delivered. */
  ddtsub: string;
  /** The postcode of the address to which items are delivered. */
  ddtpost: string;
  /** How to get into the address to which items are delivered, such as "Stairs". */
  ddtaccess: string;
  /** The diaries that list the entry: "O" (operations), "A" (appointments), "W" (warehouse) and so on. */
  dddiary: string;
  /** "Y" if the entry is an appointment. */
  ddisappt: string;
  /** "Y" if the entry is a task. */
  ddistask: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  ddsyncstatus: string;
  /** The date on which the server has last sent the row. */
  ddsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  ddsynctoken: string;
  /** The time at which the server has last sent the row. */
  ddsynctime: string;
  did: string;
  ddpostrep: string;
  ddpostchanges: string;
  ddclientcomments: string;
  ddcrewcomments: string;
  /** "on" if the entry assigns work to the user, else "off". The user is told when this changes. */
  ddnotified: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A question of a review, with its answer. */
export interface StoredAnswer extends Row {
  rowid: string;
  /** The server's key of the answer. */
  raid: string;
  /** The vehicle or object that the review is about. */
  inid: string;
  /** The server's key of the line to which the row belongs. */
  rcid: string;
  /** The server's key of the inventory item to which the row belongs. */
  riid: string;
  /** The office's number of the employee, such as "104". */
  payid: string;
  /** The number of the job, or the day, such as "2026-12-27". Further reviews of a day have "2026-12-27-1". */
  rpidnumber: string;
  /** The server's key of the diary entry to which the row belongs. */
  ddid: string;
  /** The code of the question. */
  racode: string;
  /** The text of the question. */
  radesc: string;
  /** A comment on the answer. */
  racomments: string;
  /** The code of the user who has started the review. */
  raentby: string;
  /** The branches for which the questions were chosen. */
  rabrch: string;
  /** The day of the review. */
  radate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  radateiso: string;
  /** When the question was answered, or before that, when the review was started. */
  ratime: string;
  /** The answer. It is empty as long as there is none. */
  raanswer: string;
  /** "Y" if the user has confirmed a text, which may be empty. */
  raticked: string;
  rastatus: string;
  /** The position of the question in the review. */
  rasort: string;
  racategory: string;
  /** The type of the review, such as "VehicleCheck". */
  ratype: string;
  /** For the check of a vehicle, the code of the user who has answered. */
  raassign: string;
  /** How the question is answered, such as "radio". "Heading" is no question. */
  raparent: string;
  /** "Y" if the answer sends a message, and this was done. */
  ramessagesent: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  rasyncstatus: string;
  /** The date on which the server has last sent the row. */
  rasyncdate: string;
  /** When the server has last sent the row, in UTC. */
  rasynctoken: string;
  /** The time at which the server has last sent the row. */
  rasynctime: string;
  /** An ID that all questions of a review share, unless the review belongs to a job. */
  raguid: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A line of a job or a day: an inventory item, a material, a crew member, a vehicle or a task. */
export interface JobLine extends Row {
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** What the line is, such as "Furniture", "Packing", "Object", "Labour", "Vehicle" or "Menu" (a task). */
  rctype: string;
  /** The number of the item. For crew and vehicles, their name: "Jo Smith" or "T7". */
  rcno: string;
  /** The description, such as "Sofa, three seats". */
  rcdesc: string;
  /** The code (`Code.ccode`) of the furniture, material, person or vehicle, such as "SOFA3". */
  inid: string;
  /** The server's key of the diary entry to which the row belongs. */
  ddid: string;
  /** The server's key of a line. */
  rcid: string;
  /** The server's key of an inventory item. Other lines have none. */
  riid: string;
  /** The server's key of the cost option to which the line belongs. */
  chid: string;
  /** The office's number of the employee, such as "104". */
  payid: string;
  /** The day of the line, such as "27/12/26". Some offices write the month first. */
  rcdate: string;
  /** The day of the line, as an ISO date: "2026-12-27". */
  rcdateiso: string;
  rcsparec: string;
  /** Where the item goes: a destination, such as "Residence" or "Not Going". Forms call it "Method". */
  rcto: string;
  /** For crew, a quantity that can be shown after the name: "x 2". */
  rcqty: string;
  /** The quantity of an item, or the estimated quantity of a material. */
  rcest: string;
  /** The used quantity of a material. For crew and vehicles, the worked hours: 0.5 is half an hour. */
  rcact: string;
  /** The quantity of a material that the crew takes along beside the estimated one. */
  rcextra: string;
  /** The quantity of a material that was taken out of the store. */
  rcout: string;
  /** The quantity of a material that was returned to the store. */
  rcunits: string;
  rcestrate: string;
  /** The office's price of one piece of a material. */
  rcactrate: string;
  /** The price of one piece that this device has calculated from an earlier price. It is never sent. */
  rceach: string;
  rcestcost: string;
  /** For an expense, its amount. */
  rcactcost: string;
  /** When the person or vehicle has started, such as "08:00". */
  rcstart: string;
  /** The hours of the breaks: 0.5 is half an hour. */
  rcbreaks: string;
  /** When the person or vehicle has finished, such as "16:00". */
  rcfinish: string;
  /** "Y" for a material whose quantities the app calculates from the inventory. */
  rcautocreate: string;
  rcviewed: string;
  /** The client ID. */
  rcunique: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  rcsyncstatus: string;
  /** The date on which the server has last sent the row. */
  rcsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  rcsynctoken: string;
  /** The time at which the server has last sent the row. */
  rcsynctime: string;
  recid: string;
  /** The price of the line, or "---" until the office sets it. */
  rcprice: string;
  /** The first day of a leave. */
  rcfromdate: string;
  /** The last day of a leave. For a task, the planned day as an ISO date. */
  rctodate: string;
  rcfromtime: string;
  rctotime: string;
  /** "Daily Task" for a task. */
  rctable: string;
  /** The state of a task: empty (open), "S" (started) or "Y" (finished). */
  rcstatus: string;
  /** The code of the menu entry that the task is made from. */
  rcmenutype: string;
  /** A value of an object under a label that its owner has chosen (`Code.projnolabel`). */
  cprojno: string;
  /** A value of an object under a label that its owner has chosen (`Code.sidemarklabel`). */
  csidemark: string;
  /** A value of an object under a label that its owner has chosen (`Code.sourcelabel`). */
  csource: string;
  /** The submenu or review that the task opens, such as "VehicleCheck". */
  rcmenutypecode: string;
  /** For crew, the vehicle that they drive (the `rcid` of its line). */
  rcapplyid: string;
  /** Whether the person has confirmed the work: "Confirmed" or "Unconfirmed". */
  rcconfirmed: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
  /** "A" for an actual item, which was packed. "E" for an estimated one, from the survey. */
  rcactuals: string;
  /** The volume of one piece, in the company's unit. */
  rccube: string;
  /** The volume of all pieces, in the company's unit. */
  rccubetot: string;
  /** The volume of an object in the other unit: in cubic feet if the company uses cubic metres. */
  rcothervol: string;
  /** The office's comments on an object. */
  rccomments: string;
  /** The insured value that the office has stored. It counts if `rcinstotal` is empty or 0. */
  rcinsvalue: string;
  /** The insured value of all pieces. */
  rcinstotal: string;
  /** The room, such as "Living room". */
  rcroom: string;
  rcpackinid: string;
  /** The codes of the pack methods, such as "DIS,PBO". For a work of art, the number of its container. */
  rcpackshortcut: string;
  rcpackcube: string;
  /** The packing materials for people: "Carton (3), Wrap (2)". For a work of art, the type of its container. */
  rcpacktype: string;
  /** The codes and quantities of the packing materials: "CTN,3,WRAP,2". */
  rcpacktypelist: string;
  /** The quantity of the packing material, if the office allows only one for each item. */
  rcpackqty: string;
  /** What is in the item, such as "Books, Glass", or other details. */
  rcpackdesc: string;
  rcpackunique: string;
  /** A value of an object under a label that its owner has chosen. `cprojno` takes precedence. */
  rcprojno: string;
  /** The height, in the company's unit. */
  rcheight: string;
  /** The width, in the company's unit. */
  rcwidth: string;
  /** The length, in the company's unit. */
  rcdepth: string;
  /** How heavy the item is: "Light", "Medium" or "Heavy". */
  rcweight: string;
  /** The condition at the origin, such as "Scratched, top". */
  rccondition: string;
  /** The condition at the destination. */
  rccurrentcondition: string;
  /** The address from which the item comes (the type of a contact), such as "Uplift". */
  rcorigin: string;
  /** The address to which the item goes (the type of a contact), such as "Delivery". */
  rcdestination: string;
  /** The barcode on the item's label. For a work of art, its number in the warehouse: "20001A". */
  rcbarcode: string;
  /** The weight of one piece in pounds. */
  rclbs: string;
  /** The weight of one piece in kilograms. */
  rckgs: string;
  /** The weight of all pieces in pounds. */
  rclbstotal: string;
  /** The weight of all pieces in kilograms. */
  rckgstotal: string;
  /** The serial number of the item. */
  rcserial: string;
  /** The name of the person who has packed the item. */
  rcpacker: string;
  /** The names of the job's checks, such as "Loading,Delivery". `rcmarkoff2` has the result of the second. */
  rcmarktypeall: string;
  /** The special care that the item needs: codes such as "FRA" (fragile). */
  rcspecial: string;
  /** Where the item is now, such as "Front of truck" or "ART-1". */
  rclocation: string;
  /** The day on which the object was moved to its location. */
  rclocdate: string;
  /** The date of the column without "ISO", as an ISO date: "2026-12-27". */
  rclocdateISO: string;
  /** The time at which the object was moved to its location. */
  rcloctime: string;
  rcmanual: string;
  /** The weight of a product in asset management, in the user's unit. */
  rcitemweight: string;
  /** The model of a product in asset management. */
  rcitemmodel: string;
  /** The artist of a work of art, or the type of a container. */
  rcitemmake: string;
  /** The group of a product in asset management, such as "Chairs". */
  rcitemgroup: string;
  /** The sub-group of a product in asset management. */
  rcitemsubgroup: string;
  /** The colour of a product in asset management. */
  rcitemcolour: string;
  /** A comment on an object. For an expense, its details. */
  rcitemcomment: string;
  /** What an object is made of, such as "Oil on canvas". */
  rcitemfinish: string;
  /** The client's own reference of an object. */
  rcclientref: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff1: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff2: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff3: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff4: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff5: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff6: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff7: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff8: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff9: string;
  /** In the check with this number: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  rcmarkoff10: string;
  /** The location of the item in the check with this number. */
  rcmarklocation1: string;
  /** The location of the item in the check with this number. */
  rcmarklocation2: string;
  /** The location of the item in the check with this number. */
  rcmarklocation3: string;
  /** The location of the item in the check with this number. */
  rcmarklocation4: string;
  /** The location of the item in the check with this number. */
  rcmarklocation5: string;
  /** The location of the item in the check with this number. */
  rcmarklocation6: string;
  /** The location of the item in the check with this number. */
  rcmarklocation7: string;
  /** The location of the item in the check with this number. */
  rcmarklocation8: string;
  /** The location of the item in the check with this number. */
  rcmarklocation9: string;
  /** The location of the item in the check with this number. */
  rcmarklocation10: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby1: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby2: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby3: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby4: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby5: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby6: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby7: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby8: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby9: string;
  /** The code of the user who has ticked the item in the check with this number. */
  rcmarkby10: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate1: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate2: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate3: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate4: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate5: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate6: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate7: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate8: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate9: string;
  /** The day on which the item was ticked in the check with this number. */
  rcmarkdate10: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate1iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate2iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate3iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate4iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate5iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate6iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate7iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate8iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate9iso: string;
  /** The day on which the item was ticked in the check with this number, as an ISO date. */
  rcmarkdate10iso: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime1: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime2: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime3: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime4: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime5: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime6: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime7: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime8: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime9: string;
  /** When the item was ticked in the check with this number, such as "08:40:00". */
  rcmarktime10: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment1: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment2: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment3: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment4: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment5: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment6: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment7: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment8: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment9: string;
  /** Comments on the item in the check with this number. */
  rcmarkcomment10: string;
  /** "Y" if the item is missing. */
  rcmissing: string;
  /** "Y" if the item was not delivered. */
  rcnotdelivered: string;
  /** "Y" if the item was not collected. */
  rcnotcollected: string;
  rcphoto: string;
  rclinkid: string;
  /** A value of an object under a label that its owner has chosen. `csidemark` takes precedence. */
  rcsidemark: string;
  /** A value of an object under a label that its owner has chosen. `csource` takes precedence. */
  rcsource: string;
  /** "Y" for an item of the inventory. Other lines are materials, crew, vehicles and tasks. */
  rcinvent: string;
  /** The colour of the lot to which the item's label belongs. */
  rclot: string;
  /** The number of the lot to which the item's label belongs. */
  rctag: string;
  rcnumber: string;
  /** The description that the item had before it was voided. */
  rcvoiddesc: string;
  /** The volume of one piece before the item was voided. */
  rcvoidvol: string;
  /** What an object is: "Artwork", "Component" (a part of a work) or "Container". */
  rcclientnumber: string;
  /** The year of a vehicle or a work of art. */
  rcyear: string;
  /** What the object is a part of: the number of a work of art, or the code of a product. */
  rcparent: string;
  /** The owner of an object. */
  rcowner: string;
  /** The keys of the diary entries to which the item belongs, such as "3006,3008". */
  rcdiary: string;
  /** "Yes" if the office has photos of the item. */
  rchasimage: string;
  /** "Y" for a product in asset management that was created on a device. */
  rcnewproduct: string;
  /** The number of pieces of which a product in asset management consists. */
  rcpieces: string;
  /** The make of a vehicle. */
  rcmake: string;
  /** The model of a vehicle. */
  rcmodel: string;
  /** The colour of a vehicle. */
  rccolour: string;
  /** The identification number of a vehicle (VIN). */
  rcvin: string;
  /** The state that has issued the title of a vehicle. */
  rctitlestate: string;
  /** The number of the title of a vehicle. */
  rctitleno: string;
  rcproperties: string;
  /** The licence code of a vehicle for the customs, such as "C33". */
  rclic: string;
  /** The customs number of a vehicle (Schedule B), such as "8703". */
  rcschb: string;
  /** For a vehicle, the first unit in which the customs want its quantity, such as "NO". */
  rcuom1: string;
  /** For a vehicle, its quantity in the unit `rcuom1`. */
  rcuom1val: string;
  /** For a vehicle, the second unit in which the customs want its quantity, such as "KG". */
  rcuom2: string;
  /** For a vehicle, its quantity in the unit `rcuom2`. */
  rcuom2val: string;
  /** The export code of a vehicle for the customs (EIC), such as "HH". */
  rcroomdest: string;
  /** The gross weight of the item in pounds. */
  rcgrosslbs: string;
}

/** A job. It contains the most important addresses, which are also contacts of the job (`Custcon`). */
export interface Job extends Row {
  /** The number of the job in another form, such as "10234". */
  rnum: string;
  rseq: string;
  /** The number of the job, such as "R10234". A new job has a temporary number until the office gives it one. */
  rnumber: string;
  /** The code of the job's status, such as "W" (won). A job with "C" or "L" is cancelled. */
  rstatus: string;
  /** The code of the job's branch, such as "HAL". */
  rbrch: string;
  /** The branch whose crew, vehicles and details are used. If it is empty, `rbrch` counts. */
  rbrchdisplay: string;
  /** The code of the employee who surveys the job, such as "JS". */
  rsalesrep: string;
  /** The code of the employee who manages the move. */
  rmanager: string;
  /** The code of the employee who has entered the job. */
  rsmintsales: string;
  /** The day of the survey, such as "27/12/26". */
  rsminspection: string;
  /** The day of the survey, as an ISO date. */
  rsminspectioniso: string;
  /** The time of the survey, such as "13:30". */
  rsmtime: string;
  /** The date of the follow-up. */
  rsmdtfollowup: string;
  /** The customer's language, such as "English". */
  rlanguage: string;
  /** The code of the type of job, such as "DOM" (household). */
  rtype: string;
  /** The volume of the job, in the company's unit. If there is an inventory, this device calculates it. */
  rmeters: string;
  rothervol: string;
  /** How the customer has found the company, such as "Recommended". */
  rreferral: string;
  /** Comments on how the customer has found the company. */
  rrefercomments: string;
  /** The order number for the invoice. */
  rorder: string;
  /** The number of the office's file on the job. */
  rfile: string;
  /** When the customer probably moves. Some companies enter a text, such as "mid March". */
  rsmestmove: string;
  /** The day on which the customer probably moves, as an ISO date. */
  rsmestmoveiso: string;
  /** The code of the transport method, such as "ROAD" or "SEA". */
  rmethod: string;
  /** The service that the customer gets, such as "Full service". */
  rservice: string;
  /** "Domestic", "Export" or "Import". */
  rixtype: string;
  /** The number of pieces. If there is an inventory, this device calculates it. */
  rixpackages: string;
  /** The type of load, such as "Part load". */
  rloadtype: string;
  rinquiry: string;
  /** Who packs what, such as "We pack fragile goods". */
  rpacktype: string;
  /** Comments on the destination. */
  rtcomment: string;
  /** Internal notes, which customers don't see. */
  rsmcomments: string;
  /** Notes for the crew. */
  rsmspecial: string;
  /** What was added to the internal notes, if the office doesn't allow other changes. */
  rsmcommentsappend: string;
  /** What was added to the notes for the crew, if the office doesn't allow other changes. */
  rsmspecialappend: string;
  rcod: string;
  rdeliveryto: string;
  rgoods: string;
  rvehicle: string;
  rpassport: string;
  rnationality: string;
  rnovehicles: string;
  rregistration: string;
  rengineno: string;
  rchassisno: string;
  /** Who gets the quotation, such as "Employer". */
  rquotesto: string;
  /** To whom the job is confidential. */
  rconfidential: string;
  /** Other companies that the customer has asked. */
  rsmcompetitors: string;
  /** The size of the home, such as "2 bedrooms". */
  rsize: string;
  /** How the customer pays, such as "Card". */
  rcardtype: string;
  /** The name on the credit card. */
  rcardname: string;
  /** The last four digits of the credit card. */
  rcardno: string;
  rcardexp: string;
  rcardcomment: string;
  /** The code of the account type, such as "DEP" (deposit). */
  rbillcollection: string;
  /** The contact for the invoice, often a phone number. */
  rbillattn: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  rsyncstatus: string;
  /** The date on which the server has last sent the row. */
  rsyncdate: string;
  /** The point from which the next request asks for updates of the job. */
  rsynctoken: string;
  /** The time at which the server has last sent the row. */
  rsynctime: string;
  rID: string;
  /** Further values for the page of the job, as lines of "label:value". */
  rsparer: string;
  /** Where the origin is on a map. Some companies enter the floor. */
  rmapref: string;
  /** Where the destination is on a map. Some companies enter the floor. */
  rmapreft: string;
  /** What was entered as the "Distance" of the origin. */
  rdistancef: string;
  /** What was entered as the "Distance" of the destination. */
  rdistance: string;
  rcar: string;
  rcloud: string;
  rcustid: string;
  rpostrep: string;
  rpostchanges: string;
  rclientcomments: string;
  rcrewcomments: string;
  rtariff: string;
  /** The net weight of the job in pounds. If the user changes it, `rlbs` and `rkgs` follow. */
  rnl: string;
  /** The weight of the job in pounds. Some companies calculate it from the inventory. */
  rlbs: string;
  /** The weight of the job in kilograms. Some companies calculate it from the inventory. */
  rkgs: string;
  radjweight: string;
  ralldiscount: string;
  rlhdiscount: string;
  rstgdiscount: string;
  rsitlocation: string;
  rsitdays: string;
  rsitmiles: string;
  rshutorigin: string;
  rdaycertain: string;
  runitpack: string;
  rexlabourorigin: string;
  rexlabouroriginot: string;
  rexlabourdest: string;
  rexlabourdestot: string;
  /** The port from which the items are shipped. */
  rportf: string;
  /** The port to which the items are shipped. */
  rport: string;
  rshutorigindist: string;
  runpacktype: string;
  rshutdest: string;
  rshutdestdist: string;
  resttype: string;
  roveralldistance: string;
  rbinding: string;
  rbinddate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  rbinddateiso: string;
  rinsurancepbo: string;
  rvaluationfree: string;
  rfuelrate: string;
  /** The day on which the crew packs. */
  rdtpacking: string;
  /** The day on which the items are collected. */
  rdtuplift: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  rdtupliftiso: string;
  /** The day on which the items are delivered. */
  rdtdelivery: string;
  /** The first day on which the items can be collected. */
  rdtupliftfrom: string;
  /** The last day on which the items can be collected. */
  rdtupliftto: string;
  rdtdeliveryfrom: string;
  rdtdeliveryto: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  rdtupliftfromiso: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  rdtuplifttoiso: string;
  /** The first day on which the items can be delivered, as an ISO date. */
  rdtdeliveryfromiso: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  rdtdeliverytoiso: string;
  /** The corporate client whose assets are moved. */
  rcorpid: string;
  rupliftchanged: string;
  rdeliverychanged: string;
  rinfochanged: string;
  rrecalc: string;
  rpartner: string;
  /** The customer's title, such as "Mrs". */
  rtitle: string;
  /** The customer's first name. */
  rfirst: string;
  /** The customer's last name, or the name of a company. */
  rlast: string;
  /** The customer's whole name. The office may write "Moreau/Mr Luc". */
  rname: string;
  /** The customer's phone number at the origin. */
  rfphone: string;
  /** The customer's mobile number. */
  rfmobile: string;
  /** The customer's e-mail address. */
  remail: string;
  /** A contact at the origin. */
  rfcontact: string;
  /** The name at the destination. The office may write "Moreau/Mr Luc". */
  rtname: string;
  /** The phone number at the destination. */
  rtphone: string;
  /** The mobile number at the destination. */
  rtmobile: string;
  /** The e-mail address at the destination. */
  rtemail: string;
  /** A contact at the destination. */
  rtcontact: string;
  /** Who gets the invoice. */
  rbillname: string;
  /** The e-mail address for the invoice. */
  rbillemail: string;
  /** The first line of the origin, where the items are collected. */
  rfadd1: string;
  /** The second line of the origin. */
  rfadd2: string;
  /** The town of the origin. */
  rfsub: string;
  rfstate: string;
  /** The country of the origin. */
  rfcountry: string;
  /** The postcode of the origin. */
  rfpost: string;
  /** How to get into the origin, such as "Stairs,Parking permit needed". */
  rfaccess: string;
  /** Comments on the origin. */
  rfcomment: string;
  rfgeolocation: string;
  /** The first line of the destination, where the items are delivered. */
  rtadd1: string;
  /** The second line of the destination. */
  rtadd2: string;
  /** The town of the destination. */
  rtsub: string;
  rtstate: string;
  /** The country of the destination. */
  rtcountry: string;
  /** The postcode of the destination. */
  rtpost: string;
  /** How to get into the destination, such as "Long carry". */
  rtaccess: string;
  rtgeolocation: string;
  /** The first line of the address for the invoice. */
  rbilladd1: string;
  /** The second line of the address for the invoice. */
  rbilladd2: string;
  /** The town of the address for the invoice. */
  rbillsub: string;
  /** The state of the address for the invoice. */
  rbillstate: string;
  /** The postcode of the address for the invoice. */
  rbillpost: string;
  rbgeolocation: string;
  /** The country code of the origin, such as "GB". */
  rfcountrycode: string;
  /** The country code of the destination, such as "NL". */
  rtcountrycode: string;
  /** The amount for which the items are insured. */
  rinsval: string;
  /** Who insures the items, such as "Us". */
  rinsby: string;
  rinstype: string;
  rinssettlement: string;
  rinspolicyno: string;
  rinsrate: string;
  rinscharge: string;
  rinsexcess: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** To whom a job is invoiced. The app uses the same columns of the job (`Removal`) instead. */
export interface Invoice extends Row {
  rnumber: string;
  rbillname: string;
  rbilladd1: string;
  rbilladd2: string;
  rbillsub: string;
  rbillpost: string;
  rbillemail: string;
  rbillcomment: string;
  rbillattn: string;
  rorder: string;
}

/** An account item of a job. The app doesn't use these rows. */
export interface Remdetail extends Row {
  rowid: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  rddesc: string;
  rdseq: string;
  rdtype: string;
  rdqty: string;
  rdrate: string;
  rdvalue: string;
  rdtax: string;
  rdone: string;
  rdtotal: string;
  rdcosttype: string;
  rdquotetype: string;
  rpdid: string;
  rdlookup: string;
  rdgstcode: string;
  rdinvoice: string;
  rddate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  rddateiso: string;
  rds: string;
  rdchid: string;
  rdcostid: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  rdsyncstatus: string;
  /** The date on which the server has last sent the row. */
  rdsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  rdsynctoken: string;
  /** The time at which the server has last sent the row. */
  rdsynctime: string;
  /** The server's key of the account item. */
  rdid: string;
}

/** A message between users, an e-mail or a text message. */
export interface StoredMessage extends Row {
  /** The server's key of the message. It is empty until the office has the message. */
  mid: string;
  /** The diary entry to which the message belongs. */
  chddid: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** "Message" (between users), "Email" or "SMS". */
  chtype: string;
  /** The table that the message is about. For a message between users, "Message". */
  chtable: string;
  /** "inbox", "outbox", "sent", "saved", "drafts", "deleted" or "trash". */
  chfolder: string;
  /** What the user has done with the message, such as "Send". */
  chaction: string;
  /** The day on which the message was written. */
  chdate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  chdateiso: string;
  /** When the message was written, such as "16:20". */
  chtime: string;
  /** When the message was written, without a colon for sorting: "1620". */
  chtimeint: string;
  /** The subject of the message. */
  chsubject: string;
  /** The text of the message. */
  chmessage: string;
  /** The names of the attached files, with commas between. */
  chattachments: string;
  chishtml: string;
  /** The sender: the code of a user, or an address. */
  chfrom: string;
  /** The sender's name. */
  chfromname: string;
  /** The sender's `payid`. */
  chfrompayid: string;
  /** The recipient: the code of a user, or an address. */
  chto: string;
  /** The recipient's name. */
  chtoname: string;
  /** The recipient's `payid`. */
  chtopayid: string;
  /** Who gets a copy. */
  chcc: string;
  /** Who gets a copy without the others knowing. */
  chbcc: string;
  /** The mobile number for a text message. */
  chmobile: string;
  /** The number of the job that the message is about. */
  chnumber: string;
  /** "Y" if the message was read, else "N". */
  chread: string;
  /** The client ID of the message. */
  guid: string;
  chstatus: string;
  /** While a message is in the outbox: what the app needs to know for sending it, as JSON. */
  chhistory: string;
  /** Where the message was written. The app enters "-1,-1", because it doesn't know the position. */
  chgeolocation: string;
  chlocation: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  chsyncstatus: string;
  /** The date on which the server has last sent the row. */
  chsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  chsynctoken: string;
  /** The time at which the server has last sent the row. */
  chsynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** Something that has happened on a device, such as "Logout" or "Loading finished". */
export interface StoredEvent extends Row {
  rowid: string;
  /** The server's key of the event. */
  eid: string;
  /** What the event is about: the number of a job, or the `payid` of an employee. */
  enumber: string;
  ediary: string;
  eaction: string;
  ename: string;
  /** "Removals" for an event of a job, "Employee" for one of a user. */
  etype: string;
  /** The code of the user who has caused the event. */
  erep: string;
  /** The day of the event, such as "27/12/26". */
  edate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  edateiso: string;
  /** The time of the event, such as "15:40:00". */
  etime: string;
  /** The day of the event in UTC, as an ISO date. */
  edateutc: string;
  /** The time of the event in UTC. */
  etimeutc: string;
  /** What has happened, such as "Loading finished". The office has a code ("Status Update") for some events. */
  ebrief: string;
  /** Details of the event, such as what the user has written. */
  edetails: string;
  /** Where it has happened, such as "-33.87,151.21". "-1,-1" stands for an unknown position. */
  egeolocation: string;
  /** The address where it has happened. */
  elocation: string;
  /** How important the event is: "1" (high), "2" (medium) or "3" (low). A low event stays on the device. */
  elevel: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  esyncstatus: string;
  /** The date on which the server has last sent the row. */
  esyncdate: string;
  /** When the server has last sent the row, in UTC. */
  esynctoken: string;
  /** The time at which the server has last sent the row. */
  esynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A photo, a signature or a document, with its content. */
export interface StoredFile extends Row {
  /** The server's key of the file. */
  fiid: string;
  /** The number of the job. For a file without a job, the day: "2026-12-27". */
  rpidnumber: string;
  /** The row to which the file belongs: its row ID, or the code of a question. */
  fiitem: string;
  /** For the photo of an item: the server's key of the item (`riid`). Other devices find the item by it. */
  fimref: string;
  /** The code of the vehicle, object or furniture that the file is about. */
  inid: string;
  /** The server's key of the inventory item to which the row belongs. */
  riid: string;
  /** The server's key of the answer to which the file belongs. */
  raid: string;
  /** The server's key of the line to which the row belongs. */
  rcid: string;
  /** The server's key of the diary entry to which the row belongs. */
  ddid: string;
  /** The name or code of the row to which the file belongs. For an answer of a review, its row ID. */
  firef: string;
  /** The table with the row to which the file belongs, such as "Remcost". A report has "Reports". */
  fitable: string;
  /** The name of the file, in most cases without an extension. */
  fifilename: string;
  /** The content of the file, in base64. */
  fidata: string;
  /** The type of the content, such as "image/jpeg". */
  fiencoding: string;
  /** What the file is, such as "Photo", "Signature" or "Report". A "Draft" is a document that isn't signed yet. */
  fitype: string;
  /** The description of the file. */
  fidesc: string;
  /** The day on which the file was created. */
  fidate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  fidateiso: string;
  /** When the file was created, such as "10:20". */
  fitime: string;
  /** The office's number of the employee, such as "104". */
  payid: string;
  /** The client ID of the message or backup with which the file is sent. */
  guid: string;
  /** Details of the file, which the user can enter. */
  fidetails: string;
  /** The fingerprint of a document, or of what was signed. It is never sent. */
  fimark: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  fisyncstatus: string;
  /** The date on which the server has last sent the row. */
  fisyncdate: string;
  /** When the server has last sent the row, in UTC. */
  fisynctoken: string;
  /** The time at which the server has last sent the row. */
  fisynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
  /** What the user is told before the file is sent. */
  fiwarning: string;
}

/** A cost option that a report can offer to the customer. */
export interface CostInvoice extends Row {
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** The server's key of the cost option. */
  innumber: string;
  /** The description of the cost option. */
  indesc: string;
  inonedesc: string;
  inone: string;
  inseq: string;
  inchid: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  insyncstatus: string;
  /** The date on which the server has last sent the row. */
  insyncdate: string;
  /** When the server has last sent the row, in UTC. */
  insynctoken: string;
  /** The time at which the server has last sent the row. */
  insynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A contact of a job, with an address: the customer at the origin, a neighbour, a service provider. */
export interface Contact extends Row {
  /** The server's key of the contact. */
  ccid: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** What the contact is, such as "Uplift", "Delivery", "Storage" or "Neighbour". A second one is "Uplift 2". */
  cctype: string;
  /** The kind of contact: "Addresses", "Houses", "People", "Pets" or "Schools". */
  cctype1: string;
  /** "Y" for a service provider. */
  ccisdsp: string;
  ccismaster: string;
  ccgroups: string;
  /** The contact's last name. */
  ccname: string;
  /** The contact's first name. */
  ccfirst: string;
  /** The contact's whole name, such as "Mr Luc Moreau". */
  ccfullname: string;
  /** The contact's title, such as "Mr". */
  cctitle: string;
  /** The contact's mobile number. */
  ccmobile: string;
  /** The contact's phone number at work. */
  ccwork: string;
  /** The contact's phone number at home. */
  cchome: string;
  /** The contact's e-mail address. */
  ccemail: string;
  /** The contact's second e-mail address. */
  ccemail2: string;
  /** The contact's web page. */
  ccweb: string;
  /** The contact's fax number. */
  ccfax: string;
  /** The first line of the contact's address. */
  ccadd1: string;
  /** The second line of the contact's address. */
  ccadd2: string;
  /** The town in the contact's address. */
  ccsuburb: string;
  ccstate: string;
  /** The postcode in the contact's address. */
  ccpost: string;
  /** The country in the contact's address. */
  cccountry: string;
  /** The country code in the contact's address, such as "GB". */
  countrycode: string;
  ccfulladdress: string;
  /** How to get into the address, such as "Stairs". */
  ccaccess: string;
  ccdistance: string;
  /** The name of somebody who can be asked at the address. */
  cccontact: string;
  /** A comment on the contact, such as "Has the keys". */
  cccoment: string;
  ccdate: string;
  /** The day of the visit to a house, as an ISO date. */
  ccdateiso: string;
  ccexpiry: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  ccexpiryiso: string;
  /** The contact's date of birth. */
  ccdob: string;
  /** The contact's gender. */
  ccgender: string;
  /** The contact's marital status. */
  ccmaritalstatus: string;
  ccmaiden: string;
  /** The contact's employee number. */
  ccemployeeno: string;
  /** The contact's language. */
  cclanguage: string;
  /** The contact's nationality. */
  ccnationality: string;
  /** The contact's second nationality. */
  ccothernationality: string;
  ccreligion: string;
  ccpassportno: string;
  ccpassportexp: string;
  cclicenceno: string;
  ccsocialsecurityno: string;
  ccmethod: string;
  ccmailout: string;
  cccontactname: string;
  cccontactphone: string;
  cccontactmobile: string;
  cccontactemail: string;
  /** The type of the contact's permit. */
  ccdoctype: string;
  /** The day from which the contact's permit is valid. */
  ccdocstart: string;
  /** The day on which the contact's permit expires. */
  ccdocend: string;
  /** The name of the contact's permit. */
  ccdocdetails: string;
  /** The type of house. */
  ccpropertytype: string;
  /** The number of bedrooms. */
  ccbedrooms: string;
  /** The number of bathrooms. */
  ccbathrooms: string;
  ccparking: string;
  cccurriculum: string;
  /** The day from which the house is available. */
  ccdateavail: string;
  cclevel: string;
  cckitchen: string;
  ccdatehandover: string;
  cclocation: string;
  /** The size of the house. */
  ccsize: string;
  /** The time of the visit to a house. */
  cctimevisited: string;
  cccharge1: string;
  cccharge2: string;
  cccharge3: string;
  cccharge4: string;
  ccnoticeperiod: string;
  ccinterests: string;
  cclastcontact: string;
  ccspare1: string;
  ccspare2: string;
  ccspare3: string;
  ccspare4: string;
  ccspare5: string;
  ccstatus: string;
  ccdetails: string;
  ccgeolocation: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  ccsyncstatus: string;
  /** The date on which the server has last sent the row. */
  ccsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  ccsynctoken: string;
  /** The time at which the server has last sent the row. */
  ccsynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A waybill: what is shipped for a job, by whom, from where and to where. */
export interface Waybill extends Row {
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** The server's key of the waybill. */
  waybillid: string;
  /** What is shipped, such as "Household goods to Utrecht". */
  wdesc: string;
  /** The type of the waybill, such as "Export". */
  wtype: string;
  /** The status of the waybill, such as "Booked". */
  wstatus: string;
  /** The code of the transport method, such as "SEA". */
  wmethod: string;
  /** The agent at the origin. */
  woriginagent: string;
  woriginagentid: string;
  /** A contact of the agent at the origin. */
  worigincontact: string;
  /** The e-mail address of the agent at the origin. */
  woriginemail: string;
  /** The country code of the origin. */
  worigincode: string;
  /** The day of the slot at the origin. */
  woriginslotdate: string;
  /** The time of the slot at the origin. */
  woriginslottime: string;
  /** The reference of the slot at the origin. */
  woriginslotref: string;
  /** The agent at the destination. */
  wdestagent: string;
  wdestid: string;
  /** A contact of the agent at the destination. */
  wdestcontact: string;
  /** The e-mail address of the agent at the destination. */
  wdestemail: string;
  /** The country code of the destination. */
  wdestcode: string;
  /** The day of the slot at the destination. */
  wdestslotdate: string;
  /** The time of the slot at the destination. */
  wdestslottime: string;
  /** The reference of the slot at the destination. */
  wdestslotref: string;
  /** The agent who transports the load. */
  wfreightagent: string;
  wfreightagentid: string;
  /** A contact of the agent who transports the load. */
  wfreightcontact: string;
  /** The e-mail address of the agent who transports the load. */
  wfreightemail: string;
  wvesselnumber: string;
  wvoyagenumber: string;
  /** The number on the waybill, such as "WB-5512". */
  wnumber: string;
  /** The service for the shipment. */
  wservice: string;
  /** The day of departure. */
  wdtdep: string;
  /** The day of arrival. */
  weta: string;
  /** The number of consignees. */
  wconsignees: string;
  /** The number of packages. */
  wpackages: string;
  /** The number of crates. */
  wcrates: string;
  /** The bill of lading (OBL). */
  wobl: string;
  /** The net volume of the load in cubic feet. */
  wnf: string;
  /** The net volume of the load in cubic metres. */
  wnm: string;
  /** The net weight of the load in pounds. */
  wnl: string;
  /** The net weight of the load in kilograms. */
  wnk: string;
  wnacw: string;
  wgf: string;
  wgm: string;
  wgl: string;
  wgk: string;
  wgacw: string;
  /** The number of vehicles. */
  wvehicles: string;
  /** The labour that is allowed for the shipment. */
  wlabourallow: string;
  /** The labour that the shipment has really taken. */
  wlabouract: string;
  /** The number of containers with 20 feet. */
  w20ft: string;
  /** The number of containers with 40 feet. */
  w40ft: string;
  /** Comments on the shipment. */
  wcomments: string;
  /** The numbers of the containers. */
  wcontainers: string;
  /** The seals of the containers. */
  wseals: string;
  /** The number of pads for packing. */
  wpads: string;
  /** The quantity of hessian for packing. */
  whessian: string;
  /** The number of ties for packing. */
  wties: string;
  /** The truck that transports the load. */
  wtruck: string;
  /** The driver of the truck. */
  wdriver: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  wsyncstatus: string;
  /** The date on which the server has last sent the row. */
  wsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  wsynctoken: string;
  /** The time at which the server has last sent the row. */
  wsynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A charge: a line of an invoice. All amounts include their tax. */
export interface Charge extends Row {
  /** The server's key of the charge. */
  cidid: string;
  /** The server's key of the invoice. A new invoice has a temporary ID. */
  ciinv: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** The code of the product, such as "PIANO". */
  rpdid: string;
  /** What is charged, such as "Packing service". */
  ciddesc: string;
  /** The position of the charge in the invoice. */
  cidseq: string;
  /** "I" for a real item. Other charges, such as totals, have no price. */
  cidtype: string;
  /** "yes" if the line can be hidden behind a single one (`Custinvh.cihonedesc`). */
  cidone: string;
  /** The quantity that is charged. */
  cidqty: string;
  /** The price of one piece. If `cidvalue` is empty as well, the office still has to set the price. */
  cidrate: string;
  /** The tax that is included in `cidrate`. */
  cidratetax: string;
  /** The price of the charge, with tax. */
  cidvalue: string;
  /** The tax that is included in `cidvalue`. */
  cidtax: string;
  /** The code of the tax, such as "VAT". */
  gstcode: string;
  /** The tax in per cent, such as "20". */
  cidtaxrate: string;
  /** The day of the charge. */
  ciddate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  ciddateiso: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  cidsyncstatus: string;
  /** The date on which the server has last sent the row. */
  cidsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  cidsynctoken: string;
  /** The time at which the server has last sent the row. */
  cidsynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** An invoice. Its lines are in `Custinvd`. */
export interface InvoiceHeader extends Row {
  /** The server's key of the invoice. A new invoice has a temporary ID. */
  ciinv: string;
  custid: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  waybillid: string;
  /** The number of the invoice that the customer reads, such as "INV-6001". */
  cihinvoice: string;
  cihadd1: string;
  cihadd2: string;
  cihsub: string;
  cihstate: string;
  cihpost: string;
  cihattn: string;
  /** Who gets the invoice. The office may write "Moreau/Mr Luc". */
  cihname: string;
  cihtotal: string;
  cihtotaltax: string;
  cihout: string;
  cihone: string;
  /** The text of the single line that can be shown instead of several charges. */
  cihonedesc: string;
  /** The amount that was paid on the invoice. It counts if `cihreceipt` is empty or 0. */
  cihdeposit: string;
  /** The amount that was paid on the invoice, including the deposit. */
  cihreceipt: string;
  cihdate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  cihdateiso: string;
  cihorder: string;
  cihfile: string;
  cihfdetail: string;
  cihtdetail: string;
  cihdetail: string;
  /** "N" as long as the invoice is open. */
  cihupdated: string;
  cihcurrency: string;
  /** The exchange rate. It is "1" for a new invoice. */
  cihexchangerate: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  cihsyncstatus: string;
  /** The date on which the server has last sent the row. */
  cihsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  cihsynctoken: string;
  /** The time at which the server has last sent the row. */
  cihsynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A cost option: an offer to the customer. Its lines are in `Costs`. */
export interface CostOption extends Row {
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** The server's key of the cost option. */
  chid: string;
  /** The server's key of the invoice. A new invoice has a temporary ID. */
  ciinv: string;
  custid: string;
  rpdid: string;
  /** The description of the cost option, such as "Own container". */
  chdesc: string;
  chjobtype: string;
  /** The number of the cost option, such as "2". */
  choption: string;
  chdestination: string;
  chnm: string;
  chnf: string;
  chdate: string;
  /** The date of the column without "iso", as an ISO date: "2026-12-27". */
  chdateiso: string;
  chvalueest: string;
  chesttax: string;
  chprice: string;
  chpricetax: string;
  /** The code of the tax, such as "VAT". */
  gstcode: string;
  chtaxrate: string;
  chvalue: string;
  chtax: string;
  chmarkupest: string;
  /** The code of the cost option's status. Options with "Q" are not listed. */
  chstatus: string;
  chinv: string;
  chcurrency: string;
  chexchangerate: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  chsyncstatus: string;
  /** The date on which the server has last sent the row. */
  chsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  chsynctoken: string;
  /** The time at which the server has last sent the row. */
  chsynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** A line of a cost option. All amounts include their tax. */
export interface CostLine extends Row {
  /** The server's key of the line. */
  costid: string;
  /** The server's key of the cost option. */
  chid: string;
  credid: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** The code of the product, such as "FERRY". */
  cpdid: string;
  /** What is offered, such as "Van". */
  costsdesc: string;
  /** The position of the line in the cost option. */
  costssort: string;
  /** "I" for a real item. Other lines, such as totals, have no price. */
  coststype: string;
  /** The quantity that is offered. */
  costsqtyest: string;
  costsrate: string;
  costsvalueest: string;
  costsesttax: string;
  /** The code of the tax, such as "VAT". */
  gstcode: string;
  coststaxrate: string;
  /** The price of one piece. */
  costspricerate: string;
  /** The tax that is included in `costspricerate`. */
  costspriceratetax: string;
  /** The price of the line, with tax. */
  costspriceest: string;
  /** The tax that is included in `costspriceest`. */
  costspricetax: string;
  /** The code of the tax on the price, such as "VAT". */
  costspricegstcode: string;
  /** The tax in per cent, such as "20". */
  costspricetaxrate: string;
  costsvalue: string;
  coststax: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  costssyncstatus: string;
  /** The date on which the server has last sent the row. */
  costssyncdate: string;
  /** When the server has last sent the row, in UTC. */
  costssynctoken: string;
  /** The time at which the server has last sent the row. */
  costssynctime: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** An entry of the change log: a change that the server has not acknowledged yet. `loggedChange.ts` reads it. */
export interface ChangeLogEntry extends Row {
  /** The table of the changed row. */
  stable: string;
  /** The row ID of the changed row. */
  sid: string;
  /** What was done to the row: "A" (added), "M" (changed) or "D" (deleted). */
  sstatus: string;
  /** The changed columns, with commas between. If empty, all columns. For a deleted row, its keys as JSON. */
  sdata: string;
  /** The number of the job to which the row belongs, or the day: "2026-12-27". */
  sfk: string;
  /** How columns got their values if the user hasn't just entered them, as JSON: {"rcest":"counted"}. */
  skinds: string;
  /** The values that the office had in the changed columns, as far as this device knows, as JSON. */
  sbefore: string;
  /** When the server last replied before the change was sent. Is empty if it wasn't sent, or was refused. */
  lastupdated: string;
}

/** A change that the server has acknowledged a short while ago. If a colleague overwrites it, it is sent again. */
export interface AcknowledgedEntry extends Row {
  /** The table of the changed row. */
  stable: string;
  /** The row ID of the changed row. */
  sid: string;
  /** The changed columns, with commas between. */
  sdata: string;
  /** The number of the job to which the row belongs. */
  sfk: string;
  /** How columns got their values if the user hasn't just entered them, as in `Sync`. */
  skinds: string;
  /** The values that the office had in the changed columns, as in `Sync`. */
  sbefore: string;
  /** When the server has acknowledged the change. */
  lastupdated: string;
}

/** The volume, weights and number of pieces that this device has calculated for a job with the same row ID. */
export interface Counted extends Row {
  /** The values of the job from before the calculation, as JSON. Only these are sent to the office. */
  office: string;
  /** The last calculated values of the job, as JSON. */
  counted: string;
}

/** The result of one item in the check of one diary entry, for offices with a check for each entry. */
export interface DiaryCheckResult extends Row {
  /** The key of the result: the `riid` of the item, followed by the `ddid` of the diary entry. */
  clcompositeid: string;
  /** The code (`inid`) of the item. */
  clclaimid: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** The server's key of the diary entry (`ddid`). */
  clcredid: string;
  /** The server's key of the item (`riid`). */
  clcustid: string;
  /** The day of the diary entry. If it has none, the day of the check. */
  cldate: string;
  /** When the diary entry starts. If it has no time, the time of the check. */
  clddtime: string;
  /** The result: "Y" found, "N" open, "M" missing, "D" not delivered, "C" not collected. */
  clcheckedoff: string;
  /** The action of the diary entry (`ddtype`), such as "UPLIFT". */
  cltype: string;
  /** "A" (added), "M" (changed) or "D" (deleted). "I" means that the row is only on this device. */
  clsyncstatus: string;
  /** The date on which the server has last sent the row. */
  clsyncdate: string;
  /** When the server has last sent the row, in UTC. */
  clsynctoken: string;
  /** The time at which the server has last sent the row. */
  clsynctime: string;
  /** The code of the user who has ticked the item. */
  clcheckby: string;
  /** The location of the item at the check. */
  clchecklocation: string;
  /** The name of the check. */
  clcheckname: string;
  /** When the row was last changed: in UTC, by the server's clock. */
  lastupdated: string;
}

/** The type of the rows in each local table. */
export interface Tables {
  Language: Language;
  Code: ReferenceData;
  Diary: DiaryEntry;
  Rating: StoredAnswer;
  Remcost: JobLine;
  Removal: Job;
  Invoice: Invoice;
  Remdetail: Remdetail;
  Chat: StoredMessage;
  Event: StoredEvent;
  File: StoredFile;
  CostInvoice: CostInvoice;
  Custcon: Contact;
  Waybill: Waybill;
  Custinvd: Charge;
  Custinvh: InvoiceHeader;
  Costsh: CostOption;
  Costs: CostLine;
  Sync: ChangeLogEntry;
  Taken: AcknowledgedEntry;
  Counted: Counted;
  Claimentity: DiaryCheckResult;
}

export type TableName = keyof Tables;
